pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The A and B values of all keys.
Sheet {
    id: root
    property alias rows: grid.model
    signal back()

    BackHandler { enabled: root.isOpen; onBack: root.back() }
    PageHeader { id: header; title: "校准数据"; onBack: root.back() }
    GridView {
        id: grid
        anchors { fill: parent; topMargin: header.height; leftMargin: Theme.pagePadding; rightMargin: Theme.pagePadding - Theme.smallGap }
        topMargin: Theme.gap
        bottomMargin: Theme.gap
        cellWidth: Math.floor(width / Math.max(1, Math.floor(width / (350 * Theme.handUnit))))
        cellHeight: Math.round(156 * Theme.handUnit)
        clip: true
        delegate: Rectangle {
            id: cell
            required property int key
            required property string valueA
            required property string valueB
            width: grid.cellWidth - Theme.smallGap
            height: grid.cellHeight - Theme.smallGap
            radius: Theme.smallRadius
            color: Theme.card
            border { width: Theme.hairline; color: Theme.line }
            Label {
                id: number
                anchors.verticalCenter: parent.verticalCenter
                width: Math.round(120 * Theme.handUnit)
                horizontalAlignment: Text.AlignHCenter
                text: cell.key
                color: Theme.accent
                strong: true
            }
            Column {
                anchors { left: number.right; right: parent.right; verticalCenter: parent.verticalCenter; rightMargin: Theme.smallGap }
                Label { width: parent.width; text: "A  " + cell.valueA; font.pixelSize: Theme.small }
                Label { width: parent.width; text: "B  " + cell.valueB; font.pixelSize: Theme.small }
            }
        }
    }
}
