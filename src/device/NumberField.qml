import QtQuick
import Engine

// A field whose number counts once its edit has ended: by Enter, by leaving it, or by finish().
InputField {
    id: root
    property bool dirty: false
    signal finished()

    function finish() {
        if (!dirty)
            return
        dirty = false
        finished()
    }

    kind: "number"
    maximumLength: 9
    onEdited: dirty = true
    onSubmitted: { finish(); focus = false }
    onActiveFocusChanged: if (!activeFocus) finish()
}
