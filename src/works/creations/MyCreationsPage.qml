import QtQuick
import Engine
import Lists
import Works

// My creations: works, drafts, likes and collections.
Page {
    id: page

    LoadContent { id: script }

    PageHeader { id: header; title: "我的创作"; onBack: page.close() }
    SegmentBar {
        id: tabs
        readonly property var doors: [() => script.OnWorksClick(), () => script.OnDraftClick(), () => script.OnLikeClick(),
                                      () => script.OnCollectionClick()]
        anchors { top: header.bottom; left: parent.left; right: parent.right }
        anchors { leftMargin: Theme.pagePadding; rightMargin: Theme.pagePadding }
        choices: ["作品", "草稿", "喜欢", "收藏"]
        currentIndex: script.tab
        onChosen: index => doors[index]()
    }
    component Hint: Label {
        x: Theme.pagePadding
        height: Math.round(96 * Design.u)
        verticalAlignment: Text.AlignVCenter
        color: Theme.inkFaint
        font.pixelSize: Theme.tiny
    }
    Item {
        anchors { top: tabs.bottom; topMargin: Theme.smallGap; left: parent.left; right: parent.right; bottom: parent.bottom }

        Item {
            anchors.fill: parent
            visible: script.tab === LoadContent.WorksTab
            Hint { id: worksHint; visible: script.works.count > 0; text: "共 " + script.works.backingCount + " 个作品，长按可以删除" }
            CreateScorll {
                anchors { top: worksHint.bottom; bottom: parent.bottom }
                source: script.works
            }
        }
        Item {
            anchors.fill: parent
            visible: script.tab === LoadContent.DraftsTab
            Hint { id: draftsHint; visible: script.drafts.count > 0; text: "点按继续编辑，长按发布或删除" }
            PagedRows {
                anchors { top: draftsHint.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
                clip: true
                source: script.drafts
                emptyText: "没有作品～"
                emptyIcon: "piano"
                footer: Item { height: 220 * Design.u }
                delegate: DraftRow {
                    required property var model
                    record: model.record
                    subject: model.Id
                    width: ListView.view.width
                }
            }
        }
        CreateScorll {
            anchors { top: parent.top; bottom: parent.bottom }
            visible: script.tab === LoadContent.LikesTab
            source: script.likes
            emptyIcon: "heart"
            delegate: WorkCell { marked: false }
        }
        Flickable {
            anchors.fill: parent
            visible: script.tab === LoadContent.CollectionsTab && !script.collections.empty
            clip: true
            contentHeight: blocks.height
            Column {
                id: blocks
                width: parent.width
                topPadding: Theme.smallGap
                spacing: Theme.smallGap
                CollectBlock { block: script.collections.works }
                CollectBlock { block: script.collections.songs }
            }
        }
        StateView {
            anchors.topMargin: worksHint.height
            state: script.tab === LoadContent.CollectionsTab && script.collections.empty ? "empty" : "ready"
            emptyText: "暂无收藏内容～"
            emptyIcon: "star"
        }
    }
    CollectScorll { collections: script.collections }
}
