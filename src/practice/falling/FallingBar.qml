import QtQuick
import Engine
import Practice

// The buttons along the top of the falling-notes game.
Rectangle {
    id: root
    required property Game3UImanger game
    readonly property bool running: game.phase === Game3UImanger.Running
    readonly property bool isNarrow: width < 2300 * Design.u // a small phone

    // A step with each tap, and many while it is held.
    component TempoButton: IconButton {
        id: button
        signal step()
        size: 56 * Design.u
        repeats: true
        onClicked: if (!hold.repeating) step()
        Timer {
            id: hold
            property bool repeating: false
            interval: repeating ? 70 : 500
            repeat: true
            running: button.pressed
            onRunningChanged: if (running) repeating = false
            onTriggered: {
                repeating = true
                button.step()
            }
        }
    }

    height: Math.max(Theme.touch, Math.round(168 * Design.u))
    color: Theme.paper

    IconButton {
        id: back
        x: Theme.smallGap
        anchors.verticalCenter: parent.verticalCenter
        icon: "chevron-left"
        hint: "返回"
        size: 76 * Design.u
        onClicked: root.game.back()
    }
    Label {
        anchors { left: back.right; right: controls.left; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
        text: root.game.title
        font.pixelSize: root.isNarrow ? Theme.body : Theme.heading
        strong: true
    }
    Row {
        id: controls
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
        visible: root.game.phase !== Game3UImanger.NoSong
        spacing: root.isNarrow ? Theme.smallGap : Theme.gap

        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: tempo.width
            height: Theme.touch
            radius: height / 2
            color: Theme.paperDeep
            Row {
                id: tempo
                anchors.verticalCenter: parent.verticalCenter
                TempoButton { icon: "minus"; hint: "减慢"; onStep: root.game.bpmLoss() }
                Label {
                    anchors.verticalCenter: parent.verticalCenter
                    width: 240 * Design.u
                    horizontalAlignment: Text.AlignHCenter
                    text: "速度 " + Math.round(10 * root.game.bpm) / 10
                }
                TempoButton { icon: "plus"; hint: "加快"; onStep: root.game.bpmAdd() }
            }
        }
        PushButton {
            kind: "plain"
            icon: root.game.isShowStave ? "eye" : "eye-off"
            text: "曲谱"
            onClicked: root.game.staveIsShow()
        }
        IconButton {
            anchors.verticalCenter: parent.verticalCenter
            icon: "rotate-ccw"
            hint: "重新开始"
            onClicked: root.game.OnClickOver()
        }
        IconButton {
            anchors.verticalCenter: parent.verticalCenter
            icon: "cloud-upload"
            hint: "提交"
            enabled: !root.game.isSubmitting && (root.game.hasPiano || root.game.defen > 0) // else it was only watched
            onClicked: root.game.sendGreadToServer()
        }
        PushButton {
            icon: root.running ? "pause" : "play"
            text: root.running ? "暂停" : root.game.phase === Game3UImanger.Paused ? "继续" : "开始"
            enabled: root.game.phase !== Game3UImanger.Over
            onClicked: root.game.Stop()
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
}
