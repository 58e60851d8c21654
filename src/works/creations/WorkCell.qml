import QtQuick
import Engine
import Lists
import Works

// The delegate for one work of a grid.
TileCell {
    id: cell
    required property int index
    required property var record
    property alias marked: tile.marked

    WorkTile {
        id: tile
        anchors { fill: parent; margins: Theme.smallGap / 2 }
        record: cell.record
        position: Math.max(0, cell.index)
    }
}
