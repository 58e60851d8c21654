import QtQuick
import Engine
import Live

// A few words with an icon, on a pill that can lie on a picture.
Rectangle {
    id: root
    property alias icon: sign.name
    property alias iconColor: sign.color
    property alias text: words.text
    property real maximumWidth: Infinity
    readonly property int side: 22 * Design.u

    width: Math.min(maximumWidth, words.x + Math.ceil(words.implicitWidth) + side)
    height: Math.round(64 * Theme.handUnit)
    radius: height / 2
    color: Theme.tag

    Icon {
        id: sign
        x: root.side
        anchors.verticalCenter: parent.verticalCenter
        size: 36 * Design.u
        color: Stage.ink
    }
    Label {
        id: words
        x: sign.name === "" ? root.side : Math.round(sign.x + sign.size + 10 * Design.u) // whole, else the last word may not fit
        width: root.width - x - root.side
        anchors.verticalCenter: parent.verticalCenter
        font.pixelSize: Theme.tiny
        color: Stage.ink
    }
}
