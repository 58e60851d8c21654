pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A code to be read by a person: characters that dance, crossed by strings.
Rectangle {
    id: root
    property string code

    implicitWidth: 380 * Design.u
    implicitHeight: 144 * Design.u
    radius: Theme.radius
    color: Theme.paperDeep
    clip: true

    Repeater {
        model: 3
        Rectangle {
            required property int index
            x: -0.1 * root.width
            y: root.height * (0.3 + 0.2 * index)
            width: 1.2 * root.width
            height: Theme.hairline
            color: Theme.inkOff
            rotation: [-5, 4, -2][index]
            antialiasing: true
        }
    }
    Row {
        anchors.centerIn: parent
        spacing: 22 * Design.u
        Repeater {
            model: root.code.length
            Label {
                required property int index
                text: root.code.charAt(index)
                font.family: "Noto Sans Mono CJK SC" // tells l, I and 1 apart
                font.pixelSize: 80 * Design.u
                strong: true
                rotation: [-12, 9, -6, 13][index % 4]
                y: [6, -8, 4, -4][index % 4] * Design.u

                Rectangle { // tells 0 from O
                    visible: parent.text === "0"
                    x: (parent.width - width) / 2
                    y: parent.baselineOffset - (0.73 * parent.font.pixelSize + height) / 2
                    width: 0.09 * parent.font.pixelSize
                    height: 2 * width
                    radius: width / 2
                    color: parent.color
                }
            }
        }
    }
}
