pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device

// The calibration of the keys' minimum forces. The fields stand at the top, clear of the soft keyboard.
Scene {
    id: root
    readonly property real side: Math.max(Theme.gap, (width - 1500 * Design.u) / 2)
    readonly property bool troubled: forces.link === PowerJZ.NoPiano || forces.link === PowerJZ.Failed

    designSize: Qt.size(1242, 2688)

    PowerJZ { id: forces }
    BackHandler { onBack: forces.retrunClick() }

    PageHeader {
        id: header
        title: "钢琴校准"
        onBack: forces.retrunClick()
        PushButton { small: true; text: "保存"; busy: forces.saving; onClicked: forces.IsSendDataToSever() }
    }

    Row {
        id: run
        readonly property real share: (width - 2 * spacing) / 3
        anchors { top: header.bottom; topMargin: Theme.gap; left: parent.left; right: parent.right; margins: root.side }
        spacing: 24 * Design.u
        NumberField {
            id: interval
            objectName: "inputtime"
            width: run.share
            label: "间隔（毫秒）"
            text: "500"
            onFinished: text = forces.Oninputtime(text)
        }
        NumberField {
            id: common
            objectName: "inputPW"
            width: run.share
            label: forces.pw === 0 ? "力度：各键原值" : "力度：都用 " + forces.pw
            text: "0"
            onFinished: text = forces.OninputPW(text)
        }
        PushButton {
            y: interval.height - height - 6 * Design.u
            width: run.share
            kind: forces.isAllKeyPlayIng ? "danger" : "plain"
            icon: forces.isAllKeyPlayIng ? "square" : "play"
            text: forces.isAllKeyPlayIng ? "停止" : "全键弹奏"
            onClicked: {
                interval.finish()
                common.finish()
                forces.AllKeyPlayClick()
            }
        }
    }

    // Always of one height: the keys must not jump under the finger.
    Item {
        id: news
        anchors { top: run.bottom; left: run.left; right: run.right }
        height: Theme.touch
        Label {
            anchors { left: parent.left; right: retry.visible ? retry.left : parent.right; verticalCenter: parent.verticalCenter }
            text: forces.link === PowerJZ.NoPiano ? Texts.noPiano
                : forces.link === PowerJZ.Failed ? "钢琴没有正常回应，现在不能保存"
                : forces.link === PowerJZ.Reading ? "正在读取钢琴的最小力度…"
                : "选一个键，慢慢加力，刚一响就点“听到声音了”"
            color: root.troubled ? Theme.bad : Theme.inkSoft
            font.pixelSize: Theme.small
        }
        PushButton {
            id: retry
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            visible: root.troubled
            kind: "quiet"
            small: true
            text: forces.link === PowerJZ.NoPiano ? "连接钢琴" : "重新读取"
            onClicked: forces.link === PowerJZ.NoPiano ? Pages.open("ble") : forces.readPiano()
        }
    }

    Grid {
        id: grid
        readonly property real room: controls.y - Theme.gap - y + spacing
        // A short screen has no room for the two lines of a key in 11 rows.
        readonly property int rowCount: room / 11 < 110 * Design.u ? 8 : 11
        readonly property int cellWidth: (run.width - (columns - 1) * spacing) / columns
        readonly property int cellHeight: room / rowCount - spacing
        anchors.horizontalCenter: parent.horizontalCenter
        y: news.y + news.height
        columns: 88 / rowCount // without `rows`: the two would make too few places until both have changed
        spacing: Math.round(10 * Design.u)
        Repeater {
            model: forces.keys
            ForceKey {
                width: grid.cellWidth
                height: grid.cellHeight
                tested: keyNum === forces.nowKey
                onClicked: forces.keyClick(keyNum)
            }
        }
    }

    ForceControls {
        id: controls
        anchors { bottom: parent.bottom; bottomMargin: Theme.gap; horizontalCenter: parent.horizontalCenter }
        width: run.width
        script: forces
    }

    PromptBox {
        isOpen: forces.asksToLeave
        stays: true
        text: "测好的力度还没有保存到钢琴，现在离开就要重新测"
        accept: "不保存，离开"
        refuse: "继续校准"
        kind: "danger"
        onAccepted: forces.leaveUnsaved(true)
        onRefused: forces.leaveUnsaved(false)
    }
    PagePromptBox { prompt: forces.prompt; onAccepted: forces.OnmistakeMessgeBox() }
}
