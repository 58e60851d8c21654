import QtQuick
import Engine
import Practice

// Whack-a-mole itself, scene "WAMM".
Scene {
    id: root
    designSize: Qt.size(2366, 1688)

    MoleGame { id: script; onPianoMissed: pianoPrompt.open() }
    BackHandler { onBack: script.Exit() }

    Meadow { anchors.fill: parent; horizon: 380 * Design.u; unit: Design.u }
    MoleKeyboard {
        id: keyboard
        hole: script.moleHole
        seconds: script.moleSeconds
        hammerAges: field.hammerAges
    }

    MoleLettering {
        id: score
        objectName: "points"
        x: Theme.pagePadding + star.width / 2
        y: Theme.gap + Theme.smallGap
        width: Math.round(440 * Design.u)
        text: script.points
        size: 92 * Design.u
        MoleProp {
            id: star
            anchors.horizontalCenter: parent.left
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(170 * Design.u)
            height: width
            scale: 1 + 0.35 * Math.sin(Math.PI * Math.min(1, 3 * script.hitAge))
        }
    }
    Card {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.verticalCenter: score.verticalCenter
        height: Math.round(120 * Design.u)
        visible: !script.isEnded
        padding: 0
        radius: height / 2
        Row {
            height: parent.height
            spacing: Theme.gap
            leftPadding: Theme.pagePadding
            rightPadding: Theme.pagePadding
            Label { anchors.verticalCenter: parent.verticalCenter; text: script.songName; strong: true }
            ProgressLine {
                anchors.verticalCenter: parent.verticalCenter
                height: Math.round(26 * Design.u)
                value: script.molesGone / Math.max(1, script.moleCount)
                fill: "#3fa34d"
            }
        }
    }
    MoleField {
        id: field
        y: Math.round(390 * Design.u)
        width: parent.width
        height: keyboard.y - y
        game: script
    }

    MolePanel {
        visible: script.isCountingDown && !script.isPaused
        kind: 1
        face: MolePicture.Cheeky
        Label {
            width: 900 * Design.u
            horizontalAlignment: Text.AlignHCenter
            text: script.TimeCountDown || "准备好了吗？"
            color: Theme.accent
            font.pixelSize: 120 * Design.u
            strong: true
        }
    }
    MolePanel {
        visible: script.isPaused
        kind: 3
        face: MolePicture.Asleep
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: script.hasPiano ? "休息一下" : Texts.noPiano
            font.pixelSize: Theme.title
            strong: true
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Theme.gap
            topPadding: Theme.smallGap
            PushButton { kind: "plain"; icon: "house"; text: "退出游戏"; onClicked: script.Exit() }
            PushButton { visible: !script.hasPiano; icon: "piano"; text: "连接钢琴"; onClicked: Pages.open("ble") }
            PushButton { kind: script.hasPiano ? "accent" : "plain"; icon: "play"; text: "继续游戏"; onClicked: script.pause() }
        }
    }
    MoleFinish { visible: script.isEnded; game: script }

    Row {
        anchors.right: parent.right
        anchors.rightMargin: Theme.pagePadding
        anchors.verticalCenter: score.verticalCenter
        spacing: Theme.gap
        IconButton {
            visible: !script.isEnded
            icon: script.isPaused ? "play" : "pause"
            hint: script.isPaused ? "继续" : "暂停"
            size: 80 * Design.u
            filled: true
            onClicked: script.pause()
        }
        IconButton { icon: "x"; hint: "退出"; size: 80 * Design.u; filled: true; onClicked: script.Exit() }
    }
    Rectangle {
        objectName: "loadBg"
        anchors.fill: parent
        visible: script.loadSlider >= 0
        color: Theme.paper
        ProgressLine { anchors.centerIn: parent; value: script.loadSlider }
    }
    MolePianoPrompt { id: pianoPrompt }
}
