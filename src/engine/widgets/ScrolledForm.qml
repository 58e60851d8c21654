import QtQuick
import Engine

// A column of fields and cards within the page's margins, which scrolls when it is too long. Give it a place.
Flickable {
    id: root
    property bool locked: false // it scrolls, but takes no input
    readonly property real innerWidth: column.width
    default property alias content: column.data

    clip: true
    contentHeight: column.height
    boundsBehavior: Flickable.StopAtBounds
    KeyboardRoom {
        width: parent.width
        height: column.height
        Column {
            id: column
            x: Theme.pagePadding
            width: parent.width - 2 * x
            topPadding: Theme.smallGap
            spacing: Theme.gap
            enabled: !root.locked
        }
    }
}
