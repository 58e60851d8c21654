import QtQuick
import Engine
import Lists
import Works

// The works on a user's page, three in a row. Give it `source`.
WorkGrid {
    objectName: "personWorks"
    anchors { top: parent.top; bottom: parent.bottom }
    columns: 3
    headRoom: Theme.smallGap
    footer: Item { height: 400 * Design.u } // the last row can be scrolled clear of the listening bar
    tips: PullTips { pullDown: false; pullUpFrom: 1; releaseForMore: "加载更多" }
    emptyIcon: "piano"
    emptyText: "暂没作品哦~"
}
