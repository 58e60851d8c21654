pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A number whose digits jump when they change.
Row {
    id: root
    property int value
    property real size: 128 * Design.u
    property color color: "#ffd98a"
    readonly property string digits: String(value)

    layoutDirection: Qt.RightToLeft // ones first: a place keeps its item when the number grows

    Repeater {
        model: 7
        Label {
            id: place
            required property int index

            visible: text !== ""
            text: root.digits.charAt(root.digits.length - 1 - index)
            color: root.color
            font.pixelSize: root.size
            strong: true
            onTextChanged: jump.restart()

            NumberAnimation {
                id: jump
                target: place
                property: "scale"
                from: 1.2
                to: 1
                duration: Theme.quick
            }
        }
    }
}
