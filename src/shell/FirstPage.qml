pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell

// The first page: shortcuts, and the square below them.
Page {
    FisetPageDatas { id: script }

    PageTitle { id: title; text: "琴房" }
    Label {
        id: motto
        anchors { left: title.left; top: title.bottom }
        text: "每天弹一会儿，慢慢来。"
        color: Theme.inkSoft
    }
    Card {
        id: shortcuts
        anchors { top: motto.bottom; topMargin: Theme.gap }
        x: Theme.pagePadding
        width: parent.width - 2 * x
        padding: Theme.smallGap
        Row {
            id: row
            width: parent.width
            Repeater {
                model: [{icon: "sparkles", label: "推荐", open: () => script.OnRecommend()},
                        {icon: "trophy", label: "排行榜", open: () => script.OnRankingList()},
                        {icon: "graduation-cap", label: "云培训", open: () => script.OnYunClick()},
                        {icon: "book-open", label: "课程", open: () => script.OnCourseClick()},
                        {icon: "gamepad-2", label: "游戏", open: () => script.OnGameClick()}]
                PressArea {
                    id: shortcut
                    required property var modelData
                    width: row.width / 5
                    height: Math.round(220 * Design.u)
                    radius: Theme.smallRadius
                    onClicked: modelData.open()
                    Column {
                        anchors.centerIn: parent
                        spacing: Theme.smallGap
                        Rectangle {
                            anchors.horizontalCenter: parent.horizontalCenter
                            width: Math.round(108 * Design.u)
                            height: width
                            radius: width / 2
                            color: Theme.accentSoft
                            Icon {
                                anchors.centerIn: parent
                                name: shortcut.modelData.icon
                                size: 60 * Design.u
                                color: Theme.ink
                            }
                        }
                        Label {
                            anchors.horizontalCenter: parent.horizontalCenter
                            text: shortcut.modelData.label
                            font.pixelSize: Theme.small
                        }
                    }
                }
            }
        }
    }
    Item {
        anchors { left: parent.left; right: parent.right; top: shortcuts.bottom; bottom: parent.bottom }
        ComingPage { text: "大家的作品会出现在这里，\n可以看，也可以在自己的钢琴上听。"; lit: 3 }
    }
}
