import QtQuick
import Engine

// The colour for the submit button of a field: grey while it is empty, else black. With `index` 1 the caret also goes
// to the end after each change.
QtObject {
    id: root
    property InputField input
    property int index: 0
    readonly property color submitColor: input && input.text !== "" ? "black" : Qt.rgba(0.5, 0.5, 0.5, 1)

    readonly property Connections watch: Connections {
        target: root.input
        function onEdited() {
            if (root.index === 1)
                root.input.cursorPosition = root.input.text.length
        }
    }
}
