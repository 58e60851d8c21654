import QtQuick
import Engine
import Device
import Practice
import Shell

// Scene "game3": diamonds fall onto the keys, under a small staff that can be slid away.
Scene {
    id: root
    designSize: Qt.size(2366, 1688)
    handSized: true

    Game3UImanger { id: script; onResultAtRisk: loseResultBox.ask(true) }
    BackHandler { onBack: script.back() }

    Item {
        anchors { fill: parent; topMargin: bar.height }
        visible: script.phase !== Game3UImanger.NoSong && !root.covered

        NightSky {
            id: sky
            anchors { left: parent.left; right: parent.right; top: parent.top; bottom: keyboard.top }
        }
        DiamondField {
            anchors.fill: sky
            game: script
            measureHeight: 400 * Design.h
        }
        PianoKeyboard {
            id: keyboard
            anchors.bottom: parent.bottom
            width: parent.width
            height: Math.round(Math.min(width / 10, 290 * Design.h))
            lights: script.lights
        }
        FallingStaff {
            id: staff
            property real away: script.isShowStave ? 0 : 1
            y: -Math.round(away * height)
            width: parent.width
            visible: away < 1
            sheet: script.sheet
            position: script.position
            Behavior on away { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
        }

        Column {
            anchors { right: parent.right; rightMargin: Theme.bigGap; top: staff.bottom; topMargin: Theme.gap }
            spacing: -Theme.smallGap
            Label {
                anchors.right: parent.right
                text: "得分"
                color: Theme.nightInk
                font.pixelSize: Theme.small
            }
            ScoreDigits {
                anchors.right: parent.right
                value: script.defen
            }
        }
        Label {
            anchors { left: parent.left; leftMargin: Theme.bigGap; top: staff.bottom; topMargin: Theme.gap }
            visible: script.phase === Game3UImanger.AtStart && script.hasPiano
            text: "宝石落到哪个琴键，就弹哪个琴键"
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
        PushButton {
            anchors { left: parent.left; leftMargin: Theme.bigGap; top: staff.bottom; topMargin: Theme.gap }
            visible: !script.hasPiano && script.phase !== Game3UImanger.Over
            kind: "plain"
            icon: "piano"
            text: "连接钢琴"
            onClicked: Pages.open("ble")
        }

        FallingResult {
            anchors.fill: parent
            visible: script.phase === Game3UImanger.Over
            game: script
        }
        NoticeBar {
            id: notice
            readonly property string says: script.prompt
            // over the keyboard, not the score; a result has its buttons there
            y: script.phase === Game3UImanger.Over ? Math.round(8 * Design.u) : keyboard.y + (keyboard.height - height) / 2
            duration: 0x7fffffff // the script ends it
            onSaysChanged: show(says, "")
        }
        PressArea {
            anchors.fill: notice
            visible: notice.visible
            radius: notice.radius
            onClicked: script.OnCloesPromptWindow()
        }
    }
    LoadView {
        load: script.song
        emptyText: "这首曲子里没有可以弹的音符"
        failedIcon: "file-x"
        failedButton: ""
    }
    FallingBar {
        id: bar
        width: parent.width
        game: script
    }
    LoseResultBox { id: loseResultBox; onAccepted: script.Return() }
}
