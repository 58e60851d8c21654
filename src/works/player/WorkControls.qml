import QtQuick
import Engine
import Shell
import Works

// All that lies on the player's video: the control bar, and what is seen while it waits, is over or has failed.
Item {
    id: root
    required property PlayViode script
    readonly property WorkPlayback playback: script.playback
    readonly property real durationSeconds: playback.video.durationSeconds
    readonly property int phase: script.failure !== "" ? WorkPlayback.Failed : playback.phase
    readonly property color barColor: Qt.alpha(Theme.night, 0.8) // the bars often lie on black and white keys

    UseExtendedSlider { id: bar; playback: root.playback }

    PressArea {
        objectName: "workScreen"
        anchors.fill: parent
        tint: "transparent"
        onClicked: bar.OnSliderShowOrCloes()
    }
    RetryOnline { failed: root.visible && root.phase === WorkPlayback.Failed; onRetry: root.script.OnLoadFailed() }
    Rectangle {
        anchors.fill: parent
        visible: root.phase === WorkPlayback.Waiting || root.phase === WorkPlayback.Failed
        color: Theme.tag
        Column {
            anchors.centerIn: parent
            spacing: Theme.gap
            Spinner {
                visible: root.phase === WorkPlayback.Waiting
                anchors.horizontalCenter: parent.horizontalCenter
                color: Theme.nightInk
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                width: Math.min(implicitWidth, root.width - 2 * Theme.pagePadding)
                text: root.script.failure || Texts.loading
                color: Theme.nightInk
                font.pixelSize: Theme.small
            }
            PushButton {
                objectName: "workRetry"
                visible: root.phase === WorkPlayback.Failed
                anchors.horizontalCenter: parent.horizontalCenter
                small: true
                text: "重试"
                onClicked: root.script.OnLoadFailed()
            }
        }
    }
    VideoRoundButton {
        visible: root.phase === WorkPlayback.Paused
        icon: "play"
        hint: "继续播放"
        onClicked: root.playback.OnPlayOrPause()
    }
    VideoRoundButton {
        visible: root.phase === WorkPlayback.Ended
        icon: "rotate-ccw"
        hint: "重播"
        onClicked: root.playback.RestartPlay()
    }

    Item {
        anchors.fill: parent
        opacity: bar.barShown || root.script.fullScreen && root.phase === WorkPlayback.Failed ? 1 : 0
        visible: opacity > 0
        Behavior on opacity { NumberAnimation { duration: Theme.quick } }

        Rectangle {
            visible: root.script.fullScreen
            width: parent.width
            height: heading.height
            color: root.barColor
            PageHeader {
                id: heading
                title: root.script.title
                color: Theme.nightInk
                onBack: root.script.OnCloesFull()
            }
        }
        Rectangle {
            id: controls
            visible: root.phase !== WorkPlayback.Failed
            anchors.bottom: parent.bottom
            width: parent.width
            height: Theme.touch + (root.script.fullScreen ? Theme.gap : 0)
            color: root.barColor

            MouseArea { anchors.fill: parent }
            IconButton {
                id: play
                readonly property bool runs: root.phase === WorkPlayback.Playing || root.phase === WorkPlayback.Waiting
                x: root.script.fullScreen ? Theme.pagePadding : Theme.smallGap
                anchors.verticalCenter: parent.verticalCenter
                enabled: root.durationSeconds > 0
                size: Math.round(60 * Design.u)
                color: Theme.nightInk
                icon: runs ? "pause" : "play"
                hint: runs ? "暂停" : "播放"
                onClicked: root.playback.OnPlayOrPause()
            }
            ValueSlider {
                objectName: "workSlider"
                anchors { left: play.right; right: time.left; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
                enabled: to > 0 && (pressed || dragging || root.phase !== WorkPlayback.Ended)
                to: root.durationSeconds
                value: bar.seconds
                track: Theme.inkOff
                onPointerDown: value => bar.OnSliderClick(value)
                onMoved: value => {
                    bar.OnSliderClick(value)
                    if (!pressed && !dragging) // by the keyboard
                        bar.OnSliderEndDrag()
                }
                onUp: bar.OnSliderEndDrag()
            }
            Label {
                id: time
                anchors { right: full.left; verticalCenter: parent.verticalCenter }
                text: bar.timeText
                color: Theme.nightInk
                font.pixelSize: Theme.tiny
            }
            IconButton {
                id: full
                x: controls.width - width - play.x
                anchors.verticalCenter: parent.verticalCenter
                size: Math.round(56 * Design.u)
                color: Theme.nightInk
                icon: root.script.fullScreen ? "minimize" : "maximize"
                hint: root.script.fullScreen ? "退出全屏" : "全屏"
                onClicked: root.script.fullScreen ? root.script.OnCloesFull() : root.script.OnOpenFull()
            }
        }
    }
}
