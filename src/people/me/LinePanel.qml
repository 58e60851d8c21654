import QtQuick
import Engine
import People

// The sheet of a field that is one line of text. It opens with `stored`.
FieldPanel {
    id: root
    property string stored
    property string placeholder
    readonly property alias typed: input.text

    onOpening: {
        input.text = stored
        input.begin()
    }

    InputField {
        id: input
        width: parent.width
        placeholder: root.placeholder
        onSubmitted: root.save()
    }
}
