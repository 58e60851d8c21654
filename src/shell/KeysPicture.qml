import QtQuick
import Engine

// An octave of piano keys with one that sounds: the picture of pages that wait for their music.
Item {
    id: root
    property int sounding: 4 // which white key
    readonly property real key: width / 7

    implicitWidth: Math.round(700 * Design.u)
    implicitHeight: Math.round(0.46 * width)

    Repeater {
        model: 7
        Rectangle {
            required property int index
            readonly property bool sounds: index === root.sounding
            x: Math.round(index * root.key)
            width: Math.round((index + 1) * root.key) - x - Math.round(8 * Design.u)
            height: root.height
            radius: Theme.smallRadius
            color: sounds ? Theme.accentSoft : Theme.card
            border.width: Theme.hairline
            border.color: sounds ? Theme.accent : Theme.line
            Rectangle {
                visible: parent.sounds
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Theme.gap }
                width: Math.round(30 * Design.u)
                height: width
                radius: width / 2
                color: Theme.accent
            }
        }
    }
    Repeater {
        model: [1, 2, 4, 5, 6] // the white keys right of them
        Rectangle {
            required property int modelData
            width: Math.round(0.56 * root.key)
            height: Math.round(0.58 * root.height)
            x: Math.round(modelData * root.key - width / 2 - 4 * Design.u)
            radius: Theme.smallRadius / 2
            color: Theme.ink
        }
    }
}
