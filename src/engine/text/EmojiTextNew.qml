import QtQuick
import Engine

// A Label whose `content` has codes of capitals and digits, "[1F3B9]". Unknown ones show as "XX", and all do without
// `richText`. Chats and comments use EmojiText.
Label {
    property string content
    property bool richText: true
    readonly property string emojiText: EmojiData.parseNumbered(content, false)

    text: EmojiData.parseNumbered(content, richText)
}
