import QtQuick
import Engine
import Practice

// The end of a falling-notes game: its score, and what can be done now.
Rectangle {
    id: root
    required property Game3UImanger game
    readonly property bool wasWatched: !game.hasPiano && game.defen === 0

    color: Theme.shade

    Card {
        anchors.centerIn: parent
        padding: Theme.bigGap
        radius: 1.5 * Theme.radius

        Column {
            spacing: Theme.smallGap
            GemCluster {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 2.2 * height
                height: Math.round(320 * Design.u)
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                text: root.wasWatched ? "播放结束" : "弹完啦！你的得分"
                color: Theme.inkSoft
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: !root.wasWatched
                text: root.visible ? root.game.defen : ""
                color: Theme.accent
                font.pixelSize: 180 * Design.u
                strong: true
            }
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                topPadding: root.wasWatched ? Theme.gap : 0 // the large score brings its own
                spacing: Theme.gap
                PushButton { kind: "plain"; text: "返回"; onClicked: root.game.back() }
                PushButton { kind: "plain"; icon: "rotate-ccw"; text: "再来一次"; onClicked: root.game.playAgain() }
                PushButton {
                    visible: !root.wasWatched
                    icon: "cloud-upload"
                    text: "提交成绩"
                    busy: root.game.isSubmitting
                    onClicked: root.game.sendGreadToServer()
                }
            }
        }
    }
}
