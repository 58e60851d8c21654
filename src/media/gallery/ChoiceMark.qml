import QtQuick
import Engine

// The ring in a tile's corner: empty, or filled with a tick or with the tile's `number` among the chosen ones.
Rectangle {
    id: root
    property bool marked: false
    property int number: 0
    property color markColor: Theme.accent

    anchors.top: parent.top
    anchors.right: parent.right
    anchors.margins: Math.round(14 * Design.u)
    width: Math.round(64 * Design.u)
    height: width
    radius: width / 2
    color: marked ? markColor : Theme.shade
    border.width: Math.max(1, Math.round(4 * Design.u))
    border.color: Theme.accentInk

    Icon {
        visible: root.marked && root.number === 0
        anchors.centerIn: parent
        name: "check"
        size: 42 * Design.u
        color: Theme.accentInk
    }
    Label {
        visible: root.marked && root.number > 0
        anchors.centerIn: parent
        text: root.number
        font.pixelSize: Theme.tiny
        strong: true
        color: Theme.accentInk
    }
}
