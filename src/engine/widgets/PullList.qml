import QtQuick
import Engine

// A list over any model that is refreshed by pulling it down and goes on by pulling it up; Pulling.qml explains the
// properties. A ListView otherwise; its delegates are recycled: keep no state in them. Rows that are loaded belong in a
// PagedList with a PagedRows or PagedTiles (module Lists), which set all this by themselves.
ListView {
    id: root
    property alias canRefresh: pulling.canRefresh
    property bool canLoadMore: true
    property alias refreshing: pulling.refreshing
    property alias loadingMore: pulling.loadingMore
    property alias refreshed: pulling.refreshed
    property alias loaded: pulling.loaded
    signal refresh()
    signal more()

    cacheBuffer: Math.max(0, height / 2)

    Recycling { view: root }
    Pulling {
        id: pulling
        view: root
        canLoadMore: root.canLoadMore && root.count > 0
        onRefresh: root.refresh()
        onMore: root.more()
    }
}
