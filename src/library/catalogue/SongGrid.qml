import QtQuick
import Engine
import Lists
import Library

// The songs of a source as cells, two in a row and more on a wide screen, within the page's margins. Give it `source`
// and a place from top to bottom.
PagedTiles {
    id: root
    readonly property int inset: Theme.gap / 2 // of a cell's content, and so of a header's

    anchors { left: parent.left; right: parent.right; leftMargin: Theme.pagePadding - inset; rightMargin: Theme.pagePadding - inset }
    columns: Math.max(2, Math.floor(width / (560 * Design.u)))
    cellHeight: Math.round(cellWidth * 0.86 + 190 * Theme.handUnit)
    footer: Item { height: 220 * Design.u } // the last row can be scrolled clear of what floats over the page
    delegate: TileCell {
        id: cell
        required property int index
        required property var record
        SongCell {
            // For the guide
            objectName: cell.index === 0 && cell.grid.objectName === "allSongs" ? "firstSong" : ""
            anchors { fill: parent; margins: Theme.gap / 2 }
            record: cell.record
        }
    }
}
