import QtQuick
import Engine

// The foot of a page on which something is chosen: a line of text, and its children as buttons at the right end.
Rectangle {
    id: root
    property string text
    default property alias buttons: row.data

    anchors.bottom: parent.bottom
    width: parent.width
    height: Theme.touch + 2 * Theme.gap
    color: Theme.card

    Rectangle { width: parent.width; height: Theme.hairline; color: Theme.line }
    Label {
        x: Theme.pagePadding
        width: row.x - x - Theme.smallGap
        anchors.verticalCenter: parent.verticalCenter
        text: root.text
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Row {
        id: row
        x: parent.width - width - Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.smallGap
    }
}
