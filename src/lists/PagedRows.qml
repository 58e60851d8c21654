import QtQuick
import Engine
import Shell
import Lists

// Shows a PagedList as rows, with its loading, empty and failed states:
// `PagedRows { source: script.comments; tips: LoadMoreTips {}; emptyText: "还没有评论"; delegate: ... }`.
// Without `tips` it only scrolls. A ListView otherwise; its delegates are recycled: keep no state in them.
ListView {
    id: root
    required property ListSource source
    property PullTips tips: null
    property alias emptyText: states.emptyText
    property alias emptyIcon: states.emptyIcon

    currentIndex: -1
    cacheBuffer: Math.max(0, height / 2)

    Recycling { view: root }
    RowsDriver { view: root; source: root.source; tips: root.tips }
    LoadView {
        id: states
        parent: root
        anchors.topMargin: root.headerItem ? root.headerItem.height : 0
        load: root.source
    }
}
