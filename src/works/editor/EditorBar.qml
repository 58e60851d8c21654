import QtQuick
import Engine
import Works

// The editor's controls, in one line so that the roll's 89 rows have the rest of the height.
Rectangle {
    id: root
    required property Game5Uimanger editor

    readonly property bool working: editor.entry === Game5Uimanger.Working
    readonly property bool recording: editor.state === Game5Uimanger.Record
    readonly property bool isNarrow: width < 2300 * Design.u // a small phone
    readonly property bool canJump: working && !editor.isPlay && editor.tools.allowsJump

    height: Theme.touch + Theme.gap
    color: Theme.paper

    Row {
        id: left
        x: Theme.smallGap
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.smallGap
        IconButton {
            icon: "chevron-left"
            hint: "返回"
            onClicked: root.editor.retrunUiShow()
        }
        SegmentBar {
            width: root.isNarrow ? 2 * (Theme.touch + inset) : 420 * Design.u
            enabled: !root.editor.isPlay && (root.working || root.editor.entry === Game5Uimanger.AwaitsPiano)
            opacity: enabled ? 1 : 0.5
            choices: ["录制", "回放"]
            currentIndex: root.editor.state === Game5Uimanger.Record ? 0 : 1
            onChosen: index => root.editor.modelClick(index)
        }
        IconButton {
            enabled: root.canJump
            icon: "skip-back"
            hint: "回到开头"
            onClicked: root.editor.tools.sMove(0)
        }
    }
    ValueSlider {
        anchors { left: left.right; right: right.left; leftMargin: Theme.smallGap; rightMargin: Theme.gap }
        anchors.verticalCenter: parent.verticalCenter
        enabled: root.canJump && root.editor.isHaveData
        to: root.editor.lengthSeconds
        value: root.editor.showTime
        onMoved: seconds => root.editor.tools.sMove(seconds)
    }
    Row {
        id: right
        anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
        spacing: root.isNarrow ? Theme.smallGap : Theme.gap
        Label {
            anchors.verticalCenter: parent.verticalCenter
            width: 7.5 * font.pixelSize
            text: root.editor.timeShow
            font.pixelSize: root.isNarrow ? Theme.small : Theme.body
        }
        Row {
            visible: root.editor.hasPiano
            IconButton {
                repeats: true
                icon: "volume-1"
                hint: "音量减"
                onClicked: root.editor.zdVolumeChanger(false)
            }
            Label {
                anchors.verticalCenter: parent.verticalCenter
                width: 90 * Design.u
                horizontalAlignment: Text.AlignHCenter
                text: root.editor.zdVolume
                color: Theme.inkSoft
            }
            IconButton {
                repeats: true
                icon: "volume-2"
                hint: "音量加"
                onClicked: root.editor.zdVolumeChanger(true)
            }
        }
        PushButton {
            visible: !root.editor.hasPiano
            kind: "plain"
            icon: "piano"
            text: "连接钢琴"
            onClicked: Pages.open("ble")
        }
        PushButton {
            width: 400 * Design.u
            focus: true
            enabled: root.editor.tools.toolState === EditTools.None && (root.working || root.editor.entry === Game5Uimanger.AwaitsPiano)
            icon: root.editor.isPlay ? "square" : root.recording ? "circle-dot" : "play"
            text: root.editor.isPlay ? "停止" : root.recording ? "开始录制" : "播放"
            onClicked: root.editor.PlayCilck(!root.editor.isPlay)
        }
    }
}
