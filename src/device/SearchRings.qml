pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A piano in the middle of rings that spread while it is `searching`. With `found` it stands still in green.
Item {
    id: root
    property bool found: false
    property bool searching: true
    property real phase: 0

    implicitWidth: Math.round(420 * Design.u)
    height: width
    onSearchingChanged: phase %= 1

    // Every step redraws the window. The rings are slow enough for twenty a second, and rest after half a minute.
    Timer {
        running: root.visible && root.searching && !root.found && root.phase < 6
        interval: 50
        repeat: true
        onTriggered: root.phase += interval / 4800
    }
    Repeater {
        model: root.found ? 0 : 3
        Rectangle {
            required property int index
            readonly property real part: (root.phase + index / 3) % 1
            anchors.centerIn: parent
            width: Math.round(root.width * (0.42 + 0.58 * part))
            height: width
            radius: width / 2
            color: "transparent"
            border.width: 2 * Theme.hairline
            border.color: Theme.accent
            opacity: 0.5 * (1 - part) * Math.min(1, 6 * part)
        }
    }
    Rectangle {
        anchors.centerIn: parent
        visible: root.found
        width: Math.round(root.width * 0.72)
        height: width
        radius: width / 2
        color: Theme.good
        opacity: 0.14
    }
    Rectangle {
        anchors.centerIn: parent
        width: Math.round(root.width * 0.48)
        height: width
        radius: width / 2
        color: root.found ? Theme.good : Theme.accentSoft
        Icon {
            anchors.centerIn: parent
            name: "piano"
            size: parent.width * 0.5
            color: root.found ? Theme.accentInk : Theme.accent
        }
    }
}
