import QtQuick
import Engine

// A list to pull at both ends.
GallerySection {
    title: "可下拉的列表"
    padding: 0
    PullList {
        id: pull
        width: parent.width
        height: Math.round(900 * Design.u)
        model: 30
        loaded: "没有更多数据了～"
        refreshed: "更新成功"
        onRefresh: { refreshing = true; work.restart() }
        onMore: { loadingMore = true; work.restart() }
        delegate: ListRow {
            required property int index
            width: ListView.view.width
            inset: Theme.gap
            title: "第 " + (index + 1) + " 首练习曲"
            detail: "车尔尼"
            chevron: true
        }
        Timer { id: work; interval: 1200; onTriggered: pull.refreshing = pull.loadingMore = false }
    }
}
