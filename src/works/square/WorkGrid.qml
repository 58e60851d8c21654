import QtQuick
import Engine
import Lists
import Works

// The rows of a source as WorkRows: one below the other on a phone, side by side on a tablet. Give it `source` and a place
// from top to bottom.
PagedTiles {
    id: root
    readonly property int inset: Theme.gap / 2 // of a cell's content
    property real headRoom: 0 // kept free above the first row

    anchors { left: parent.left; right: parent.right; leftMargin: Theme.pagePadding - inset; rightMargin: Theme.pagePadding - inset }
    columns: Math.max(1, Math.floor(width / (760 * Design.u)))
    cellHeight: WorkRowSize.heightFor(cellWidth - 2 * inset) + Theme.gap
    header: Item { height: (GridView.view as WorkGrid)?.headRoom ?? 0 }
    footer: Item { height: 240 * Design.u } // the last row can be scrolled clear of what floats over the page
    delegate: TileCell {
        id: cell
        required property var record
        WorkRow {
            x: Math.floor(Theme.gap / 2)
            width: cell.width - 2 * x
            record: cell.record
        }
    }
}
