import QtQuick
import Engine
import Lists
import Works

// The grid of the user's works. Give it `source` and a place from top to bottom.
FourTiles {
    clip: true
    tips: PullTips {
        pullUpFrom: 11
        releaseToRefresh: "加载更多中 ..."
        refreshed: "加载成功"
        releaseForMore: "加载更多"
    }
    emptyText: "没有作品～"
    emptyIcon: "clapperboard"
    footer: Item { height: 220 * Design.u } // the last row can be scrolled clear of what floats over the page
    delegate: TileCell {
        id: cell
        required property int index
        required property var record
        WorkTile {
            anchors { fill: parent; margins: Theme.smallGap / 2 }
            record: cell.record
            position: Math.max(0, cell.index)
        }
    }
}
