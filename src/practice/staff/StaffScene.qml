import QtQuick
import Engine
import Device
import Practice
import Shell

// The staff play screen: the controls, two rows of the song, and the keyboard.
Scene {
    id: root
    designSize: Qt.size(2390, 1688)
    handSized: true
    color: Theme.card

    UIManger {
        id: ui
        settings: settingsPanel.script
        onPrompted: text => notice.show(text)
        onWarned: text => {
            messageBox.text = text
            messageBox.open()
        }
        onResultAtRisk: leaves => loseResultBox.ask(leaves)
    }
    BackHandler { onBack: ui.back() }

    // For what lies low: in the middle of a low keyboard.
    function marginBelow(item) {
        return ui.showsKeyboard ? Math.max(0, Math.min(Theme.gap, (keyboard.height - item.height) / 2)) : Theme.gap
    }

    StaffRows {
        id: staff
        script: ui
        visible: ui.phase !== UIManger.Building
        anchors.top: toolbar.bottom
        anchors.bottom: ui.showsKeyboard ? keyboard.top : hint.hasButton ? hint.top : parent.bottom
        anchors.left: parent.left
        anchors.right: parent.right
        anchors.leftMargin: Theme.pagePadding
        anchors.rightMargin: Theme.pagePadding
    }
    PianoKeyboard {
        id: keyboard
        visible: ui.showsKeyboard
        anchors.bottom: parent.bottom
        width: parent.width
        // low, for the staff needs the room more; a button lies wholly on the keys
        height: Math.max(Math.round(Math.min(width / 12, 140 * Design.h)), hint.hasButton ? hint.height : 0)
        lights: ui.lights
    }
    StaffToolbar {
        id: toolbar
        script: ui
        width: parent.width
        onSettingsAsked: settingsPanel.open()
    }
    StaffHint {
        id: hint
        script: ui
        anchors.right: parent.right // over the keys that are played least
        anchors.bottom: parent.bottom
        anchors.rightMargin: Theme.gap
        anchors.bottomMargin: root.marginBelow(hint)
    }
    Rectangle {
        visible: ui.countdown > 0
        anchors.centerIn: staff
        width: Math.round(380 * Design.u)
        height: width
        radius: width / 2
        color: Theme.accent

        Label {
            anchors.centerIn: parent
            text: ui.countdown
            font.pixelSize: 240 * Design.u
            strong: true
            color: Theme.accentInk
        }
    }
    Item {
        anchors.fill: parent
        anchors.topMargin: toolbar.height

        ResultPanel {
            visible: ui.phase === UIManger.Over
            anchors.fill: parent
            result: ui.result
            onAgain: ui.restart()
            onParticulars: ui.lookParticulars()
        }
        LoadView {
            load: ui.builder.load
            color: Theme.card
            failedIcon: "file-music"
            failedButton: ""
        }
    }

    PlaySettingsPanel {
        id: settingsPanel
        autoPlay: ui.isZdPlay
        replay: ui.isReplay
    }
    OldResultsPanel { results: ui.oldResults }
    RowPictureViewer { pictures: ui.result.pictures }
    PromptBox { id: messageBox; accept: "知道了" }
    LoseResultBox { id: loseResultBox; onAccepted: leaves ? ui.retrunClick() : ui.rebuild() }
    NoticeBar {
        id: notice
        duration: 750 + Theme.slide
        height: Math.min(Theme.touch, keyboard.height)
        // over the keyboard, not the score; a result has its buttons there
        y: ui.phase === UIManger.Over ? toolbar.height + Theme.smallGap : parent.height - height - root.marginBelow(notice)
    }
}
