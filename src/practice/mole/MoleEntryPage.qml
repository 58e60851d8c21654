import QtQuick
import Account
import Engine
import Practice

// The page "MouseGame": the way from the home screen into whack-a-mole.
Page {
    id: page
    /// Of the picture, which was drawn 2200 high: on a short screen it shrinks to stay above the buttons.
    readonly property real unit: Math.min(Design.u, buttons.y / 2200)

    MouseGame { id: script }
    BackHandler { enabled: page.isOpen; onBack: script.OnCloes() }

    Meadow { anchors.fill: parent; horizon: 1200 * page.unit; unit: 1.15 * page.unit }
    PageHeader { id: header; title: "游戏"; onBack: script.OnCloes() }

    Card {
        id: player
        x: Theme.pagePadding
        y: header.height + Theme.smallGap
        width: parent.width - 2 * x
        height: head.height + 2 * padding

        RoundPicture { id: head; size: 160 * Design.u; address: CurrentUser.head }
        Column {
            x: head.width + Theme.gap
            width: parent.width - x
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.smallGap / 2
            Label { width: parent.width; text: CurrentUser.name; font.pixelSize: Theme.heading; strong: true }
            Row {
                spacing: Theme.smallGap
                Icon { anchors.verticalCenter: parent.verticalCenter; name: "zap"; size: Theme.body; color: Theme.accent }
                Label { text: "体力"; color: Theme.inkSoft; font.pixelSize: Theme.small }
                ProgressLine {
                    anchors.verticalCenter: parent.verticalCenter
                    width: player.width - head.width - 3 * Theme.gap - x
                    height: Math.round(28 * Design.u)
                    value: 1
                    fill: "#f7b52b"
                }
            }
        }
    }
    MoleTitle { anchors.horizontalCenter: parent.horizontalCenter; y: Math.round(750 * page.unit); size: 260 * page.unit }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.round(1400 * page.unit)
        width: Math.min(parent.width - Theme.pagePadding, 1400 * Design.u)
        MolePeeker { width: 380 * page.unit; kind: 2; scarf: 6; restMs: 1900 }
        MolePeeker { x: parent.width - width; width: 380 * page.unit; kind: 3; scarf: 3; restMs: 2700 }
        MolePeeker { x: (parent.width - width) / 2; y: 360 * page.unit; width: 640 * page.unit; kind: 1; scarf: 0; restMs: 3500 }
    }
    Column {
        id: buttons
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - height - 2 * Theme.bigGap
        width: Math.round(760 * Design.u)
        spacing: Theme.gap
        PushButton { width: parent.width; height: 1.25 * Theme.touch; icon: "play"; text: "进入游戏"; onClicked: script.MoseClick() }
        PushButton { width: parent.width; kind: "plain"; icon: "shield-check"; text: "家长须知"; onClicked: script.ParentalControl() }
    }
    Card {
        x: Theme.pagePadding
        y: buttons.y - height - Theme.gap
        width: parent.width - 2 * x
        padding: Theme.pagePadding
        visible: script.noticeAlpha > 0
        opacity: Math.min(1, 5 * script.noticeAlpha) // legible for most of its time
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            lineHeight: 1.2
            text: "请陪孩子一起玩。\n每玩 15 分钟，让眼睛和小手歇一歇。"
        }
    }
}
