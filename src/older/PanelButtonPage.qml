import QtQuick
import Engine
import Older

// How to practise a song, told in steps.
Page {
    id: page
    readonly property var step: [
        ["先听一遍", "让钢琴把曲子弹给你听，记住它的速度和强弱。"],
        ["分手练习", "先练右手，再练左手，每次只练一小段。"],
        ["双手合练", "放慢速度，两只手一起弹，弹对比弹快重要。"],
        ["跟上节拍", "打开节拍器，慢慢回到原来的速度。"],
        ["完整演奏", "从头弹到尾，再看看这一次的成绩。"]][script.step]

    PanelButton { id: script }

    PageHeader { title: "练习方法"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 900 * Design.u
        spacing: Theme.gap
        Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: (script.step + 1) + " / 5"; color: Theme.inkFaint }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: page.step[0]
            font.pixelSize: Theme.title
            strong: true
        }
        Label {
            width: parent.width
            height: 3 * Theme.title // the buttons stay where they are
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            text: page.step[1]
            color: Theme.inkSoft
        }
        PushButton { visible: script.step < 4; width: parent.width; text: "下一步"; onClicked: script.TiaoClick() }
        PushButton { visible: script.step === 4; width: parent.width; text: "开始练习"; onClicked: page.close() }
        PushButton { visible: script.step === 4; width: parent.width; kind: "plain"; text: "再看一遍"; onClicked: script.RepeatClick() }
    }
}
