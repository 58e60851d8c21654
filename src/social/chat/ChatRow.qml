import QtQuick
import Engine
import Social

// A message in the chat's list, under its time if a pause came before it.
Item {
    id: root
    required property var entry
    required property string timeText

    height: bubble.y + bubble.height

    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Theme.gap
        visible: text !== ""
        text: root.timeText
        color: Theme.inkFaint
        font.pixelSize: Theme.tiny
    }
    MessageBubble {
        id: bubble
        y: root.timeText === "" ? 0 : Math.round(104 * Design.u)
        width: root.width
        entry: root.entry
    }
}
