import QtQuick
import Engine

// Raises `panels` together while `field` is edited, until the lowest stands on the soft keyboard or the field at the top:
// `KeyboardLift { field: input; panels: [bar] }`. Their layout isn't touched, so they return to wherever it has them.
// Without a soft keyboard they stay. ComposeBar needs none of this.
Translate {
    id: root
    property Item field
    property list<Item> panels
    /// So much of the lowest panel may stay behind the keyboard.
    property real sink: 0
    readonly property bool editing: field !== null && field.activeFocus
    readonly property real keyboardHeight: {
        let most = 0
        for (let i = 0; editing && i < panels.length; ++i) {
            const panel = panels[i], top = panel.y + field.mapToItem(panel, 0, 0).y
            most = Math.max(most, Math.min(top, SoftKeyboard.overlap(panel.parent, panel.y + panel.height - sink)))
        }
        return most
    }

    y: -keyboardHeight
    Behavior on y { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
    Component.onCompleted: {
        for (let i = 0; i < panels.length; ++i)
            panels[i].transform.push(root)
    }
}
