import QtQuick
import Engine

// A number between a minus and a plus.
Row {
    id: root
    property string name // in the buttons' hints
    property alias text: number.text
    signal stepped(bool isAdd)

    IconButton {
        width: Theme.touch
        repeats: true
        icon: "minus"
        hint: root.name + "减一"
        size: 56 * Design.u
        filled: true
        ground: Theme.paperDeep
        onClicked: root.stepped(false)
    }
    Label {
        id: number
        width: 200 * Design.u
        anchors.verticalCenter: parent.verticalCenter
        horizontalAlignment: Text.AlignHCenter
        font.pixelSize: Theme.heading
        strong: true
    }
    IconButton {
        width: Theme.touch
        repeats: true
        icon: "plus"
        hint: root.name + "加一"
        size: 56 * Design.u
        filled: true
        ground: Theme.paperDeep
        onClicked: root.stepped(true)
    }
}
