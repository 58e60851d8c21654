import QtQuick
import Engine

// A list over any model that is refreshed by pulling it down and goes on by pulling it up. A ListView otherwise
// (model, delegate, header, spacing, positionViewAtIndex ...); its delegates are recycled: keep no state in them.
// `refresh` and `more` come when the finger lets go. Then set `refreshing` or `loadingMore` (bind them to the script)
// while the work lasts; after it `refreshed` and `loaded` are shown for a moment, when they have a text.
// `canRefresh` and `canLoadMore` switch the two off.
ListView {
    id: root
    property bool canRefresh: true
    property bool canLoadMore: true
    property bool refreshing: false
    property bool loadingMore: false
    property string pullText: "下拉刷新"
    property string releaseText: "松开刷新"
    property string refreshingText: "加载中..."
    property string refreshed: ""           // "更新成功", "加载失败,请重试" ...
    property string moreText: "上拉加载更多"
    property string loadingText: "加载中..."
    property string loaded: ""              // "没有更多数据了～" ...
    signal refresh()
    signal more()

    readonly property real tipHeight: Theme.touch
    readonly property real pulledDown: originY - contentY
    readonly property real pulledUp: contentY + height - Math.max(originY + contentHeight, originY + height)

    clip: true
    reuseItems: true
    cacheBuffer: height / 2
    boundsBehavior: Flickable.DragOverBounds
    maximumFlickVelocity: 8000 * Design.u
    flickDeceleration: 4500 * Design.u
    // Room for a tip that stays while its work lasts.
    topMargin: refreshing || refreshedShown.running ? tipHeight : 0
    bottomMargin: loadingMore || loadedShown.running ? tipHeight : 0
    onTopMarginChanged: Qt.callLater(returnToBounds)
    onBottomMarginChanged: Qt.callLater(returnToBounds)

    onRefreshingChanged: if (!refreshing && refreshed !== "") refreshedShown.restart()
    onLoadingMoreChanged: if (!loadingMore && loaded !== "") loadedShown.restart()
    onDraggingChanged: {
        if (dragging || refreshing || loadingMore)
            return
        if (canRefresh && pulledDown >= tipHeight)
            refresh()
        else if (canLoadMore && count > 0 && pulledUp >= tipHeight)
            more()
    }
    Timer { id: refreshedShown; interval: 700 }
    Timer { id: loadedShown; interval: 700 }

    component Tip: Item {
        id: tip
        property string text
        property string icon
        property bool busy: false
        parent: root.contentItem
        width: root.width
        height: root.tipHeight
        Row {
            anchors.centerIn: parent
            spacing: Theme.smallGap
            Spinner {
                visible: tip.busy && tip.visible
                size: 52 * Design.u
                anchors.verticalCenter: parent.verticalCenter
            }
            Icon {
                visible: name !== "" && !tip.busy
                name: tip.icon
                size: 48 * Design.u
                color: Theme.inkSoft
                anchors.verticalCenter: parent.verticalCenter
            }
            Label {
                text: tip.text
                color: Theme.inkSoft
                font.pixelSize: Theme.small
                anchors.verticalCenter: parent.verticalCenter
            }
        }
    }
    Tip {
        readonly property bool ripe: root.pulledDown >= root.tipHeight
        visible: root.pulledDown > 0 && (root.canRefresh || root.refreshing)
        y: root.originY - height
        busy: root.refreshing
        text: root.refreshing ? root.refreshingText : refreshedShown.running ? root.refreshed : ripe ? root.releaseText : root.pullText
        icon: refreshedShown.running ? "" : ripe ? "arrow-up" : "arrow-down"
    }
    Tip {
        visible: root.pulledUp > 0 && root.count > 0 && (root.canLoadMore || root.loadingMore)
        y: Math.max(root.originY + root.contentHeight, root.originY + root.height)
        busy: root.loadingMore
        text: root.loadingMore ? root.loadingText : loadedShown.running ? root.loaded : root.moreText
        icon: loadedShown.running ? "" : root.pulledUp >= root.tipHeight ? "arrow-down" : "arrow-up"
    }
}
