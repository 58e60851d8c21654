pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device

// The console for calibrating the key sensors by hand: the keys at the left, the commands at the right.
Scene {
    id: root
    readonly property bool calibrating: script.state === SensorConsole.Calibrating

    designSize: Qt.size(2366, 1688)

    component Command: PushButton {
        width: (parent.width - Theme.smallGap) / 2
        kind: "plain"
    }

    SensorConsole { id: script }
    BackHandler { onBack: script.back() }

    PageHeader {
        id: header
        title: "校准控制台"
        onBack: script.back()
        BleLinkState { link: script.link }
        IconButton { icon: "power"; hint: "退出应用"; color: Theme.inkSoft; onClicked: quitting.open() }
    }
    GridView {
        id: grid
        anchors { top: header.bottom; bottom: parent.bottom; left: parent.left; right: side.left }
        anchors.leftMargin: Theme.pagePadding
        topMargin: Theme.gap
        bottomMargin: Theme.gap
        cellWidth: Math.floor(width / Math.max(1, Math.floor(width / (400 * Theme.handUnit))))
        cellHeight: Math.round(1.5 * (Theme.small + 4 * Theme.tiny) + 66 * Design.u)
        clip: true
        model: script.keys
        delegate: Card {
            id: button
            required property int keyNum
            required property string valueA
            required property string sensitivityA
            required property string valueB
            required property string sensitivityB
            readonly property bool current: keyNum === script.nowkey
            width: grid.cellWidth - Theme.smallGap
            height: grid.cellHeight - Theme.smallGap
            padding: 24 * Design.u
            pressable: true
            color: current ? Theme.accentSoft : Theme.card
            border.color: current ? Theme.accent : Theme.line
            onClicked: script.keyClick(keyNum)
            Column {
                width: button.width - 2 * button.padding
                Label { text: "琴键" + button.keyNum; font.pixelSize: Theme.small; strong: true; color: button.current ? Theme.accent : Theme.ink }
                Repeater {
                    model: 4
                    Label {
                        required property int index
                        readonly property string told: [button.valueA, button.sensitivityA, button.valueB, button.sensitivityB][index]
                        width: button.width - 2 * button.padding
                        text: told || ["A的校准值:", "A的敏感值:", "B的校准值:", "B的敏感值:"][index] + " —"
                        font.pixelSize: Theme.tiny
                        color: told ? Theme.ink : Theme.inkSoft
                    }
                }
            }
        }
    }
    ScrolledForm {
        id: side
        anchors { top: header.bottom; bottom: parent.bottom; right: parent.right; topMargin: Theme.gap - Theme.smallGap }
        width: Math.round(960 * Design.u) + 2 * Theme.pagePadding

        Card {
            width: parent.width
            Column {
                width: side.innerWidth - 2 * Theme.gap
                spacing: Theme.smallGap
                Row {
                    width: parent.width
                    SensorFigure { width: parent.width / 2; title: "当前琴键"; value: script.nowkey }
                    SensorFigure { width: parent.width / 2; title: "读数"; value: script.date || "—" }
                }
                Label {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: script.readShow || "先点“进入校准”"
                    font.pixelSize: Theme.small
                    color: Theme.inkSoft
                }
            }
        }
        Grid {
            width: parent.width
            columns: 2
            spacing: Theme.smallGap
            enabled: script.link.state === BleLink.Receiving
            Command { text: "进入校准"; kind: "accent"; onClicked: script.statrJZ() }
            Command { text: "退出校准"; onClicked: script.retrun() }
            Command { text: "选中此键"; onClicked: script.goJZ() }
            Command { text: "此键完成"; onClicked: script.AJZOver() }
            Command { text: "校准A端"; onClicked: script.JZA() }
            Command { text: "校准B端"; onClicked: script.JZB() }
        }
        Grid {
            width: parent.width
            columns: 2
            spacing: Theme.smallGap
            verticalItemAlignment: Grid.AlignVCenter
            enabled: root.calibrating
            SegmentBar { id: end; width: (parent.width - Theme.smallGap) / 2; choices: ["A", "B"] }
            InputField { id: value; width: end.width; kind: "number"; placeholder: "敏感值"; maximumLength: 9 }
            Command { text: "读取此键"; onClicked: script.readJZ() }
            Command { text: "写入敏感值"; onClicked: script.JZM(end.choices[end.currentIndex], value.text) }
        }
        Item { width: 1; height: 1 }
    }
    PromptBox { id: quitting; text: "结束校准并退出应用？"; accept: "退出"; refuse: "取消"; onAccepted: script.quit() }
}
