import QtQuick
import Engine

// One value of the block panel: its name, a slider between two step buttons, and the value in words.
Item {
    id: root
    property string name
    property string valueText
    property alias value: slider.value
    property alias to: slider.to
    property alias stepSize: slider.stepSize
    signal moved(real value)
    signal stepped(int direction)

    height: Theme.touch

    Label {
        id: label
        anchors.verticalCenter: parent.verticalCenter
        text: root.name
        color: Theme.inkSoft
    }
    IconButton {
        id: less
        anchors.left: label.right
        repeats: true
        icon: "minus"
        hint: root.name + "减"
        onClicked: root.stepped(-1)
    }
    ValueSlider {
        id: slider
        anchors { left: less.right; right: more.left }
        onMoved: value => root.moved(value)
    }
    IconButton {
        id: more
        anchors.right: words.left
        repeats: true
        icon: "plus"
        hint: root.name + "加"
        onClicked: root.stepped(1)
    }
    Label {
        id: words
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        width: 230 * Design.u
        horizontalAlignment: Text.AlignRight
        text: root.valueText
    }
}
