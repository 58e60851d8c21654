import QtQuick
import Engine
import Shell
import Lists

// Shows a PagedList as rows of `columns` tiles; otherwise as PagedRows. A delegate takes the size of a cell:
// `PagedTiles { source: ...; columns: 4; delegate: TileCell { ... } }`.
// Cells are square unless `cellHeight` is set; the gap between tiles lies within them.
GridView {
    id: root
    required property ListSource source
    property PullTips tips: null
    property int columns: 4
    property alias emptyText: states.emptyText
    property alias emptyIcon: states.emptyIcon
    property alias emptyButton: states.emptyButton
    signal emptyClicked()

    readonly property real headHeight: headerItem?.height ?? 0
    property real lastHeadHeight: 0
    onHeadHeightChanged: { // a grid at its top stays there: Qt leaves the rows in their place, under the edge or away from it
        if (contentY <= originY + headHeight - lastHeadHeight)
            positionViewAtBeginning()
        lastHeadHeight = headHeight
    }

    currentIndex: -1
    cacheBuffer: Math.max(0, height / 2)
    cellWidth: Math.max(1, Math.floor(width / Math.max(1, columns)))
    cellHeight: cellWidth

    Recycling { view: root }
    RowsDriver { view: root; source: root.source; tips: root.tips }
    LoadView {
        id: states
        parent: root
        anchors.topMargin: root.headerItem ? root.headerItem.height : 0
        load: root.source
        onRetry: if (state === "empty") root.emptyClicked()
    }
}
