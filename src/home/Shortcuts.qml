pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Home

// The five shortcuts of the first page, in one row. Those that lead nowhere yet look it.
Row {
    id: root

    // Two lines of text and the icon. Not from the row itself, which is made after the page: rows of the list that come in
    // meanwhile would stand above the edge.
    height: Math.round(122 * Design.u + 3.2 * Theme.tiny)

    FisetPageDatas { id: script }
    Repeater {
        model: [{icon: "sparkles", label: "推荐", closed: true, open: () => script.OnRecommend()},
                {icon: "trophy", label: "排行榜", closed: true, open: () => script.OnRankingList()},
                {icon: "graduation-cap", label: "云培训", open: () => script.OnYunClick()},
                {icon: "book-open", label: "课程", closed: true, open: () => script.OnCourseClick()},
                {icon: "gamepad-2", label: "游戏", open: () => script.OnGameClick()}]
        PressArea {
            id: shortcut
            required property var modelData
            readonly property bool closed: modelData.closed ?? false
            width: root.width / 5
            height: root.height // above the icon is room for the words on it
            radius: Theme.smallRadius
            onClicked: modelData.open()
            Column {
                anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
                spacing: Math.round(10 * Design.u)
                Rectangle {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: Math.round(112 * Design.u)
                    height: width
                    radius: Math.round(38 * Design.u)
                    color: shortcut.closed ? Theme.paperDeep : Theme.accentSoft
                    Icon {
                        anchors.centerIn: parent
                        name: shortcut.modelData.icon
                        size: 58 * Design.u
                        color: shortcut.closed ? Theme.inkOff : Theme.accent
                    }
                    Rectangle {
                        visible: shortcut.closed
                        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.top; bottomMargin: -10 * Design.u }
                        width: words.width + Theme.smallGap
                        height: words.height
                        radius: height / 2
                        color: Theme.paper
                        border { color: Theme.line; width: Theme.hairline }
                        Label { id: words; anchors.centerIn: parent; text: "未开放"; color: Theme.inkFaint; font.pixelSize: Theme.tiny }
                    }
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: shortcut.modelData.label
                    font.pixelSize: Theme.tiny
                    color: shortcut.closed ? Theme.inkFaint : Theme.inkSoft
                }
            }
        }
    }
}
