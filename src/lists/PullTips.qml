import QtQuick
import Engine

// What pulling does to a PagedRows or PagedTiles, and what its tips say. As it stands: down to refresh, up for more.
// A member names only what differs: `tips: PullTips { pullDown: false }`. An outcome without a text is not shown.
QtObject {
    property bool pullDown: true
    property bool pullDownLoadsMore: false // in place of a refresh
    property bool pullUp: true
    property int pullUpFrom: 2             // the least number of rows held
    property bool onlyWhileMore: false     // no pull-up when the source has nothing more to give
    property bool refuses: false           // for now a pull only raises `refused`
    signal refused()
    property real height: 100 * Design.u

    property string releaseToRefresh: "下拉加载更多"
    property string refreshing: "加载中 ..."
    property string refreshed: Texts.updated
    property string releaseForMore: "上拉加载更多"
    property string loadingMore: Texts.loading
    property string noMore: Texts.noMoreData
    property string failed: Texts.loadFailed
}
