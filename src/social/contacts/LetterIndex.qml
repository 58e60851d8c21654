pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The bar of letters beside a list. A finger that lands on a letter or slides onto it raises `entered`.
Item {
    id: root
    property var letters: []
    property int current: -1
    readonly property real step: Math.min(72 * Design.u, (height - 2 * Theme.gap) / Math.max(1, letters.length))
    signal entered(string letter)

    function touch(y: real) {
        const index = Math.max(0, Math.min(letters.length - 1, Math.floor(y / step)))
        if (index !== current) {
            current = index
            entered(letters[index])
        }
    }

    width: Math.round(96 * Design.u)

    PressBase {
        id: bar
        objectName: "letterIndex"
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: root.step * root.letters.length
        onDown: root.touch(point.y)
        onDragged: root.touch(point.y)
        onUp: root.current = -1

        Repeater {
            model: root.letters
            Label {
                required property int index
                required property string modelData
                y: Math.round(index * root.step)
                width: bar.width
                height: root.step
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                text: modelData
                color: index === root.current ? Theme.accent : Theme.inkSoft
                strong: index === root.current
                font.pixelSize: Theme.tiny
            }
        }
        Rectangle { // the finger hides the letter itself
            visible: root.current >= 0
            x: -width - Theme.gap
            y: (root.current + 0.5) * root.step - height / 2
            width: Math.round(156 * Design.u)
            height: width
            radius: width / 2
            color: Theme.accent
            Label {
                anchors.centerIn: parent
                text: root.letters[root.current] ?? ""
                color: Theme.accentInk
                font.pixelSize: Theme.title
                strong: true
            }
        }
    }
}
