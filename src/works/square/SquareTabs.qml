pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The seven tabs of the square, side by side.
Item {
    id: root
    required property SqureData square
    readonly property var tabs: [{tab: SqureData.AllWorks, label: "全部", choose: () => square.OnAllDataClick()},
                                 {tab: SqureData.Performances, label: "演奏", choose: () => square.OnPlayDataClick()},
                                 {tab: SqureData.Teaching, label: "教学", choose: () => square.OnStudyDataClick()},
                                 {tab: SqureData.LiveRooms, label: "直播间", choose: () => square.OnLiveStreamDataClick()},
                                 {tab: SqureData.Following, label: "关注", choose: () => square.OnAttentionDataClick()},
                                 {tab: SqureData.Subscriptions, label: "订阅", choose: () => square.OnViewDataClick()},
                                 {tab: SqureData.Downloaded, label: "已下载", choose: () => square.OnLocalDataClick()}]
    readonly property real letterWidth: Math.round(46 * Theme.handUnit)
    // What the labels leave free is shared evenly, so that the gaps between them are alike.
    readonly property real spare: (width - letterWidth * tabs.reduce((sum, tab) => sum + tab.label.length, 0)) / tabs.length

    height: Theme.touch

    Row {
        Repeater {
            model: root.tabs.length
            PressArea {
                id: button
                required property int index
                readonly property var entry: root.tabs[index]
                readonly property bool chosen: root.square.tab === entry.tab
                width: root.letterWidth * entry.label.length + root.spare
                height: root.height
                radius: Theme.smallRadius
                Accessible.role: Accessible.PageTab
                Accessible.name: entry.label
                onClicked: entry.choose()
                Label {
                    anchors.centerIn: parent
                    text: button.entry.label
                    font.pixelSize: root.letterWidth
                    strong: button.chosen
                    color: button.chosen ? Theme.ink : Theme.inkFaint
                }
                Rectangle {
                    anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: height }
                    visible: button.chosen
                    width: Math.round(52 * Design.u)
                    height: Math.round(9 * Design.u)
                    radius: height / 2
                    color: Theme.accent
                }
            }
        }
    }
}
