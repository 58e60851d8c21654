import QtQuick
import Engine

// Keeps Chinese characters out of a field, and its caret at the end: `CancelInputBoxload { input: password }`.
QtObject {
    id: root
    property InputField input

    readonly property Connections watch: Connections {
        target: root.input
        function onTextChanged() {
            const kept = root.input.text.replace(/[\u4e00-\u9fa5]+/g, "")
            if (kept !== root.input.text)
                root.input.edit(kept)
            root.input.cursorPosition = kept.length
        }
    }
}
