import QtQuick

// The root of a delegate of PagedTiles: it takes the size of a cell.
Item {
    readonly property GridView grid: GridView.view as GridView
    width: grid.cellWidth
    height: grid.cellHeight
}
