pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

// The teachers to whom a pupil can subscribe, and their regions.
Page {
    id: root

    Yun { id: script }
    PageHeader {
        id: header
        title: "云培训"
        onBack: script.OnCloesYun()
        PushButton { small: true; kind: "quiet"; text: "我的订阅"; onClicked: script.OnMySubscriptionClick() }
    }
    SegmentBar {
        id: tabs
        x: Theme.pagePadding
        y: header.height
        width: root.width - 2 * x
        choices: ["老师", script.region || "地区"]
        currentIndex: script.tab
        onChosen: index => index === Yun.RegionTab ? script.OnRegionSelectClick() : script.OnSubScriptionClick()
    }
    Item {
        anchors { fill: parent; topMargin: tabs.y + tabs.height + Theme.smallGap }
        clip: true
        PagedRows {
            anchors.fill: parent
            visible: script.tab === Yun.SubscriptionTab
            source: script.cards
            tips: PullTips { pullUp: false }
            emptyIcon: "graduation-cap"
            emptyText: "还没有开放订阅的老师"
            delegate: SubScribely {
                id: card
                required property int index
                width: ListView.view.width
                onClicked: script.OnSubClick(card.index)
            }
        }
        PagedRows {
            anchors.fill: parent
            visible: script.tab === Yun.RegionTab
            source: script.regions
            emptyIcon: "map-pin"
            emptyText: "还没有开放订阅的老师"
            delegate: ListRow {
                id: region
                required property var model
                width: ListView.view.width
                title: model.name || "全部地区"
                detail: model.teacherCount + "位老师"
                mark: model.name === script.region
                onClicked: script.chooseRegion(region.model.name)
            }
        }
    }
}
