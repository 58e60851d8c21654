import QtQuick
import Engine

// How to connect a piano, and what to do when none is found.
Sheet {
    id: root
    signal back()

    BackHandler { enabled: root.isOpen; onBack: root.back() }
    PageHeader { id: header; title: "怎样连接钢琴"; onBack: root.back() }
    Flickable {
        anchors { fill: parent; topMargin: header.height }
        contentHeight: page.height + 2 * Theme.bigGap
        clip: true
        Column {
            id: page
            x: (parent.width - width) / 2
            y: Theme.bigGap
            width: Math.min(1180 * Design.u, root.width - 2 * Theme.pagePadding)
            spacing: Theme.bigGap
            Repeater {
                model: [
                    {title: "打开钢琴的电源", text: "钢琴连上网络后，会自己出现在列表里。"},
                    {title: "点一下你的钢琴", text: "变成绿色就连上了，回去就能弹琴。"},
                    {title: "给它起个名字", text: "点右边的铅笔，下次一眼就能认出来。"},
                    {title: "换一台钢琴", text: "先断开现在的钢琴，再点另一台。"},
                    {title: "校准琴键传感器", text: "维修时才用得到：在“连接钢琴”页点右上角的“Wifi”，就能找到蓝牙工具。"}
                ]
                Row {
                    id: step
                    required property int index
                    required property var modelData
                    width: parent.width
                    spacing: Theme.gap
                    Rectangle {
                        id: number
                        width: Math.round(100 * Design.u)
                        height: width
                        radius: width / 2
                        color: Theme.accentSoft
                        Label { anchors.centerIn: parent; text: step.index + 1; color: Theme.accent; strong: true }
                    }
                    Column {
                        width: parent.width - number.width - parent.spacing
                        spacing: 8 * Design.u
                        Label { width: parent.width; text: step.modelData.title; strong: true }
                        Label { width: parent.width; text: step.modelData.text; color: Theme.inkSoft; wrapMode: Text.Wrap }
                    }
                }
            }
            ConnectionTips { width: parent.width }
        }
    }
}
