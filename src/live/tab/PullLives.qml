import QtQuick
import Engine
import Lists
import Live

// The cards of the live rooms, two in a row and more across a lying screen. It fills its parent.
PagedTiles {
    id: root
    readonly property int inset: Theme.gap / 2 // of a cell's content

    anchors { fill: parent; leftMargin: Theme.pagePadding - inset; rightMargin: Theme.pagePadding - inset }
    columns: Device.landscape ? Math.max(2, Math.floor(width / (560 * Theme.handUnit))) : 2
    cellHeight: Math.round((cellWidth - 2 * inset) * 3 / 4 + 236 * Theme.handUnit) + 2 * inset
    tips: PullTips {}
    emptyText: "暂无内容～"
    emptyIcon: "radio"
    footer: Item { height: 240 * Design.u } // the last row can be scrolled clear of what floats over the page
    delegate: TileCell {
        id: cell
        required property var record
        LiveCard {
            anchors { fill: parent; margins: Math.floor(Theme.gap / 2) }
            record: cell.record
        }
    }
}
