import QtQuick
import Engine

// A small label with an icon; hidden without a text.
Rectangle {
    id: root
    property string icon
    property string text
    property color ink: Theme.inkSoft

    visible: text !== ""
    width: row.width + 2 * row.x
    height: Math.round(72 * Design.u)
    radius: height / 2
    color: Theme.paperDeep

    Row {
        id: row
        x: Math.round(24 * Design.u)
        height: parent.height
        spacing: Math.round(10 * Design.u)
        Icon { anchors.verticalCenter: parent.verticalCenter; name: root.icon; size: 38 * Design.u; color: root.ink }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(Math.ceil(implicitWidth), 800 * Design.u)
            text: root.text
            color: root.ink
            font.pixelSize: Theme.tiny
        }
    }
}
