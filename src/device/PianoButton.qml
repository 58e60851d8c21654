import QtQuick
import Engine
import Device
import Shell

// The way to the connection panel, in the head of a page. Its light blinks until a piano is connected, and has a sign
// while a practice room records what is played.
PressBase {
    id: root
    property int look: EditorPages.buttonLook
    readonly property bool connected: QKPianoList.connected
    readonly property bool heard: QKPianoList.heardByRoom
    readonly property bool dark: look === EditorPages.VideoLook
    property bool dim: false // of the blinking

    objectName: "pianoButton"
    implicitWidth: Theme.touch
    implicitHeight: implicitWidth
    visible: !EditorPages.buttonParked
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: heard ? "钢琴已连接，练习房正在记录" : connected ? "钢琴已连接" : "连接钢琴"
    onClicked: Pages.open("ble")

    Timer {
        interval: 500
        repeat: true
        running: root.visible && !root.connected
        onTriggered: root.dim = !root.dim
        onRunningChanged: root.dim = false
    }
    Rectangle {
        anchors.fill: parent
        visible: root.look !== EditorPages.SongLook || root.pressed
        radius: width / 2
        color: root.dark ? Theme.night : root.pressed ? Theme.paperDeep : Theme.card
        border.width: root.dark ? 0 : Theme.hairline
        border.color: Theme.line
    }
    Icon {
        id: icon
        anchors.centerIn: parent
        name: "piano"
        size: Theme.icon
        color: root.dark ? Theme.nightInk : Theme.ink
    }
    Rectangle {
        anchors { horizontalCenter: icon.right; verticalCenter: icon.top }
        width: Math.round((root.heard ? 68 : 44) * Design.u)
        height: width
        radius: width / 2
        color: root.dark ? Theme.night : root.look === EditorPages.SongLook ? Theme.paper : Theme.card
        Rectangle {
            anchors.fill: parent
            anchors.margins: 7 * Design.u
            radius: width / 2
            color: root.connected ? Theme.good : Theme.accent
            opacity: root.dim ? 0.25 : 1 // no fading: this light may blink for hours
            Icon { visible: root.heard; anchors.centerIn: parent; name: "audio-lines"; size: 42 * Design.u; color: Theme.accentInk }
        }
    }
    FocusRing { radius: height / 2 }
}
