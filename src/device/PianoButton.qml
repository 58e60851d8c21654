import QtQuick
import Engine
import Device
import Shell

// The floating piano button. Its light blinks until a piano is connected. `look` is EditorPages.buttonLook.
PressBase {
    id: root
    property int look: EditorPages.HomeLook
    readonly property bool connected: QKPianoList.connected
    readonly property bool dark: look === EditorPages.VideoLook
    property bool dim: false // of the blinking

    implicitWidth: Math.round(176 * Design.u)
    implicitHeight: implicitWidth
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: connected ? "钢琴已连接" : "连接钢琴"

    Timer {
        interval: 500
        repeat: true
        running: root.visible && !root.connected
        onTriggered: root.dim = !root.dim
        onRunningChanged: root.dim = false
    }
    Rectangle { // its shadow
        visible: root.look !== EditorPages.SongLook
        width: parent.width
        height: width
        y: 8 * Design.u
        radius: width / 2
        color: "#1f2a2421"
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
        anchors.centerIn: parent
        name: "piano"
        size: 88 * Design.u
        color: root.dark ? Theme.nightInk : Theme.ink
    }
    Rectangle {
        x: parent.width - width - 8 * Design.u
        y: 8 * Design.u
        width: Math.round(44 * Design.u)
        height: width
        radius: width / 2
        color: root.dark ? Theme.night : Theme.card
        Rectangle {
            anchors.fill: parent
            anchors.margins: 7 * Design.u
            radius: width / 2
            color: root.connected ? Theme.good : Theme.accent
            opacity: root.dim ? 0.25 : 1 // no fading: this light may blink for hours
        }
    }
    FocusRing { radius: height / 2 }
}
