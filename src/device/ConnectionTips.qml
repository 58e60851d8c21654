import QtQuick
import Engine

// What to check when a piano isn't found.
Column {
    spacing: Theme.smallGap
    Label {
        text: "没看到你的钢琴？请检查："
        color: Theme.inkSoft
        font.pixelSize: Theme.small
        leftPadding: Theme.gap
    }
    Card {
        width: parent.width
        padding: 0
        Column {
            width: parent.width
            Repeater {
                model: [
                    {icon: "power", title: "钢琴开机了吗？", note: "刚打开电源时要等一会儿"},
                    {icon: "wifi", title: "在同一个 Wi-Fi 里吗？", note: "手机和钢琴要连同一个网络"},
                    {icon: "brick-wall-shield", title: "防火墙放行了吗？", note: "路由器或电脑可能拦住了琴房"}
                ]
                ListRow {
                    required property int index
                    required property var modelData
                    width: parent.width
                    inset: Theme.gap
                    icon: modelData.icon
                    title: modelData.title
                    note: modelData.note
                    line: index < 2
                    busy: true // nothing to press
                    activeFocusOnTab: false
                }
            }
        }
    }
}
