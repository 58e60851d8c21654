pragma ComponentBehavior: Bound
import QtQuick
import Engine

// All emoji as buttons that write into `field`, and a key that deletes the last one. ComposeBar has one.
Item {
    id: root
    property InputField field

    GridView {
        id: grid
        anchors { fill: parent; leftMargin: Theme.gap; rightMargin: Theme.gap }
        topMargin: Theme.smallGap
        bottomMargin: erase.height + 2 * Theme.gap
        cellWidth: Math.floor(width / Math.max(1, Math.floor(width / (140 * Design.u))))
        cellHeight: Math.round(140 * Design.u)
        clip: true
        model: EmojiData.names
        delegate: Expression {
            required property string modelData
            width: grid.cellWidth
            height: grid.cellHeight
            name: modelData
            field: root.field
        }
    }
    IconButton {
        id: erase
        anchors { right: parent.right; bottom: parent.bottom; margins: Theme.gap }
        width: 1.3 * height
        height: Theme.touch
        visible: root.field !== null // also without a text: it would come under a finger that taps the emoji below
        repeats: true
        icon: "delete"
        hint: "退格"
        filled: true
        ground: Theme.paperDeep
        onClicked: root.field.edit(EmojiData.withoutLast(root.field.text))
    }
}
