import QtQuick
import Engine
import Lists
import Works

// A grid of works. Give it `source` and a place from top to bottom.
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
    delegate: WorkCell {}
}
