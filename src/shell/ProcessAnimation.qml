pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell

// Covers every switch between the main scene and a sub-scene: a line of music that is written as the bar fills.
Scene {
    id: root

    pageArea: null

    // Its own measure: Design already belongs to the scene that comes.
    readonly property real k: height / (width < height ? 2688 : 1242)
    readonly property real space: wholePixels(36 * k)
    readonly property real line: wholePixels(3 * k)

    // Of the display, which may be zoomed: else equal lines and gaps come out unequal.
    function wholePixels(length: real): real { return Math.max(1, Math.round(length * Design.zoom)) / Design.zoom }

    designSize: Qt.size(0, 0)
    z: 10

    BackHandler {} // nothing to go back to meanwhile
    ScreenFaderInOut { id: script }

    Item {
        id: staff
        width: 17 * root.space
        height: 4 * root.space
        anchors { centerIn: parent; verticalCenterOffset: -1.5 * root.space }

        Repeater {
            model: 5
            Rectangle {
                required property int index
                y: index * root.space
                width: staff.width
                height: root.line
                color: Theme.line
            }
        }
        Repeater {
            model: [7, 5, 6, 3, 4, 2, 3, 1] // half spaces below the top line
            Item {
                id: note
                required property int index
                required property int modelData
                readonly property bool up: modelData >= 4
                x: (1 + 2 * index) * root.space
                y: modelData * root.space / 2
                opacity: script.loadSlider > (index + 0.5) / 9 ? 1 : 0
                Behavior on opacity { NumberAnimation { duration: Theme.slide } }

                Rectangle { // a circle, flattened and turned
                    id: head
                    anchors.centerIn: parent
                    width: 1.3 * root.space
                    height: width
                    radius: width / 2
                    antialiasing: true
                    color: note.index === 7 ? Theme.accent : Theme.ink
                    transform: [
                        Scale { yScale: 0.68; origin.y: head.height / 2 },
                        Rotation { angle: -22; origin { x: head.width / 2; y: head.height / 2 } }
                    ]
                }
                Rectangle {
                    x: (note.up ? 0.51 : -0.61) * root.space
                    y: (note.up ? -3.4 : 0.1) * root.space
                    width: root.line
                    height: 3.3 * root.space
                    color: note.index === 7 ? Theme.accent : Theme.ink
                }
            }
        }
    }
    ProgressLine {
        anchors { horizontalCenter: parent.horizontalCenter; top: staff.bottom; topMargin: 4 * root.space }
        width: staff.width
        height: Math.max(2, Math.round(8 * root.k))
        value: script.loadSlider
    }
}
