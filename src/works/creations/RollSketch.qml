pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The picture of the create-work page: a tune as blocks on a roll, which has been recorded up to the pointer.
Rectangle {
    id: root
    // Start and length in 32nds of the width, and the line from the top, of 14
    readonly property var notes: [[2, 2, 5], [4, 2, 5], [6, 2, 4], [8, 2, 3], [10, 2, 3], [12, 2, 4], [14, 2, 5], [16, 2, 6],
                                  [18, 2, 7], [20, 2, 7], [22, 2, 6], [24, 2, 5], [26, 4, 6], [2, 8, 11], [2, 8, 9],
                                  [10, 8, 10], [10, 8, 12], [18, 6, 11], [18, 6, 9], [24, 6, 10]]
    readonly property int pointer: 24
    readonly property real step: width / 32
    readonly property real line: height / 14

    radius: 1.5 * Theme.radius
    color: Theme.night

    Repeater {
        model: root.notes
        Rectangle {
            required property var modelData
            x: Math.round(modelData[0] * root.step)
            y: Math.round((modelData[2] - 0.5) * root.line)
            width: Math.round((modelData[1] - 0.25) * root.step)
            height: Math.round(0.62 * root.line)
            radius: height / 2
            color: modelData[2] < 9 ? Theme.accentSoft : Theme.accent
            opacity: modelData[0] < root.pointer ? 1 : 0.22
        }
    }
    Rectangle {
        x: Math.round((root.pointer - 0.2) * root.step)
        y: Math.round(1.5 * root.line)
        width: Math.max(2, Math.round(5 * Design.u))
        height: Math.round(11.3 * root.line)
        color: Theme.nightInk
        Rectangle {
            anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: parent.top }
            width: 6 * parent.width
            height: width
            radius: width / 2
            color: Theme.nightInk
        }
    }
}
