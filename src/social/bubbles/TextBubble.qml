import QtQuick
import Engine

// Typed words. They keep their own width until they must wrap.
BubbleGround {
    id: root
    property alias text: words.text
    /// The most that the bubble may be wide.
    property real room

    width: words.width + 2 * words.x
    height: Math.ceil(words.height) + 2 * words.y

    EmojiText {
        id: words
        x: Math.round(32 * Design.u)
        y: Math.round(20 * Design.u)
        width: Math.floor(Math.min(implicitWidth, 950 * Design.u, root.room - 2 * x))
        maximumLineCount: 400 // more than the compose bar can fill: against a message of line breaks
    }
}
