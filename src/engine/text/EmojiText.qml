import QtQuick
import Engine

// A Label for what people write: emoji codes in `text` ("[#微笑]") are shown as emoji that flow with the words.
// It wraps where it is given a width; `maximumLineCount: 1` makes it one elided line.
Item {
    id: root
    property string text
    readonly property alias shownText: label.text
    property alias color: label.color
    property alias font: label.font
    property alias strong: label.strong
    property alias wrapMode: label.wrapMode
    property alias maximumLineCount: label.maximumLineCount
    property alias horizontalAlignment: label.horizontalAlignment
    property alias lineHeight: label.lineHeight
    readonly property alias lineCount: label.lineCount
    readonly property alias truncated: label.truncated
    readonly property alias contentWidth: label.contentWidth

    implicitWidth: Math.ceil(label.implicitWidth)
    implicitHeight: label.implicitHeight

    Label {
        id: label
        width: root.width
        text: EmojiData.ParserText(root.text)
        wrapMode: Text.Wrap
    }
}
