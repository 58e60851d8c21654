import QtQuick
import Engine
import Practice

// The small staff of the falling-notes game: it moves past a playhead that stands.
Rectangle {
    id: root
    required property Sheet sheet
    required property real position

    objectName: "staff"
    height: Math.round(440 * Design.h)
    color: Theme.card

    Binding { target: root.sheet; property: "pageSize"; value: Qt.size(row.width, row.height) }
    Binding { target: root.sheet; property: "largestSpace"; value: 22 * Design.h }

    Rectangle {
        id: playhead
        x: Math.round(0.3 * root.width - width / 2)
        y: Theme.smallGap
        width: Math.round(44 * Design.u)
        height: root.height - 2 * y
        radius: Theme.smallRadius
        color: Theme.accentSoft
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 2 * Theme.hairline
            height: parent.height
            color: Theme.accent
        }
    }
    SheetRow {
        id: row
        anchors { fill: parent; bottomMargin: Theme.smallGap }
        sheet: root.sheet
        // Reading `space` makes this follow a new layout too.
        scrollX: root.sheet.space > 0 ? root.sheet.xAt(0, root.position) - playhead.x - playhead.width / 2 : 0
    }
}
