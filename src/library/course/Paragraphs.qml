pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A longer text to read, with room between its lines. Each line of `text` is a paragraph. Give it a width.
Column {
    id: root
    property string text

    spacing: Theme.gap
    Repeater {
        model: root.text.split("\n")
        Label {
            required property string modelData
            width: root.width
            text: modelData
            wrapMode: Text.Wrap
            lineHeight: 1.15
        }
    }
}
