import QtQuick
import Engine

// Every text of the app: plain text, elided when it is given a width (or `anchors`) too small for it.
// `strong` is the bold cut. For several lines set `wrapMode: Text.Wrap`, and `maximumLineCount` where it can grow: else it
// shows one, whatever line breaks people have put into a name.
Text {
    property bool strong: false

    textFormat: Text.PlainText
    color: Theme.ink
    elide: Text.ElideRight
    maximumLineCount: wrapMode === Text.NoWrap ? 1 : 0x7fffffff
    font.pixelSize: Theme.body
    font.bold: strong
    // The font keeps more room above its characters than below: this centres them.
    bottomPadding: Math.round(font.pixelSize * 0.11)
}
