import QtQuick
import Engine

// One step of the game's description: a picture (the children, on a patch of lawn) over a title and a sentence.
Card {
    id: root
    property alias title: title.text
    property alias text: text.text
    default property alias picture: lawn.data

    height: Math.round(960 * Design.u)
    radius: 2 * Theme.radius

    Rectangle {
        id: lawn
        width: parent.width
        height: Math.round(560 * Design.u)
        radius: Theme.radius
        color: "#c9e9a6"
    }
    Label {
        id: title
        anchors.horizontalCenter: parent.horizontalCenter
        y: lawn.height + Theme.gap
        font.pixelSize: 76 * Design.u
        strong: true
    }
    Label {
        id: text
        y: title.y + title.height + Theme.smallGap
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        color: Theme.inkSoft
        font.pixelSize: Math.max(Theme.tiny, Math.min(54 * Design.u, width / 12))
    }
}
