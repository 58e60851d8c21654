import QtQuick
import Engine
import Media

// Slider, times, play and pause, jumps of five seconds and the speed menu for a VideoPlayer. Give it a width.
// For a dark ground, unless `dark` is off; `jumps` and `speeds` leave those out.
Column {
    id: root
    required property VideoPlayer player
    property bool dark: true
    property bool jumps: true
    property bool speeds: true
    readonly property color ink: dark ? Theme.nightInk : Theme.ink
    readonly property var speedChoices: [0.5, 0.75, 1, 1.25, 1.5, 2]
    readonly property bool seekable: player.durationSeconds > 0 && player.state !== VideoPlayer.Failed

    ValueSlider {
        objectName: "videoSlider"
        width: root.width
        enabled: root.seekable
        to: root.player.durationSeconds
        value: root.player.positionSeconds
        track: root.dark ? Theme.inkSoft : Theme.paperDeep
        onDown: root.player.pause()
        onMoved: value => root.player.seek(value)
        onUp: if (root.player.state === VideoPlayer.Paused) root.player.play()
    }
    Item {
        width: root.width
        height: position.height
        Label {
            id: position
            text: root.player.clockText(Math.floor(root.player.positionSeconds))
            color: root.ink
            font.pixelSize: Theme.small
        }
        Label {
            anchors.right: parent.right
            text: root.player.clockText(root.player.durationSeconds) + " "
            color: root.ink
            font.pixelSize: Theme.small
        }
    }
    Item {
        width: root.width
        height: Math.round(228 * Design.u)
        Row {
            anchors.centerIn: parent
            spacing: Theme.gap
            VideoJumpButton { player: root.player; seconds: -5; color: root.ink; visible: root.jumps; anchors.verticalCenter: parent.verticalCenter }
            IconButton {
                width: Math.round(180 * Design.u)
                height: width
                filled: true
                ground: Theme.accent
                color: Theme.accentInk
                size: 84 * Design.u
                icon: root.player.running ? "pause" : "play"
                hint: root.player.running ? "暂停" : "播放"
                onClicked: root.player.running ? root.player.pause() : root.player.play()
            }
            VideoJumpButton { player: root.player; seconds: 5; color: root.ink; visible: root.jumps; anchors.verticalCenter: parent.verticalCenter }
        }
        PressArea {
            visible: root.speeds
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(170 * Design.u)
            height: Theme.touch
            radius: Theme.smallRadius
            onClicked: speedMenu.open()
            Label {
                anchors.centerIn: parent
                text: root.player.speed === 1 ? "倍速" : root.player.speed + "x"
                color: root.ink
            }
            ChoiceSheet {
                id: speedMenu
                title: "播放速度"
                choices: root.speedChoices.map(speed => speed === 1 ? "正常" : speed + "x")
                current: root.speedChoices.indexOf(root.player.speed)
                onChosen: index => root.player.speed = root.speedChoices[index]
            }
        }
    }
}
