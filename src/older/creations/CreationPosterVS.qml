import QtQuick
import Engine
import Lists
import Works
import Older

// The tile of one work.
TileCell {
    id: root
    required property var model
    required property CretionCentron page

    TileFace {
        x: Theme.smallGap / 2
        y: x
        width: parent.width - 2 * x
        picture: root.model.cover
        placeholder: "clapperboard"
        title: root.model.Name
        note: root.model.note

        TickBox {
            objectName: "mark"
            x: 16 * Design.u
            visible: root.page.mode === CretionCentron.Publishing
            checked: root.page.marked.includes(root.model.ID)
            onToggled: on => root.page.mark(root.model.ID, on)
        }
        IconButton {
            anchors { right: parent.right; top: parent.top; margins: 12 * Design.u }
            width: Math.round(96 * Design.u)
            height: width
            visible: root.page.mode === CretionCentron.Deleting
            filled: true
            icon: "trash-2"
            hint: "删除" + root.model.Name
            size: 52 * Design.u
            color: Theme.bad
            onClicked: root.page.remove(root.model.ID, root.model.Name)
        }
    }
}
