import QtQuick
import Engine

// "12/200": how long the text of a field is, and how long it may be. It limits nothing.
Label {
    property InputField input
    property int allCount: input ? input.maximumLength : 0

    function clear() { input.edit("") }

    text: (input ? input.text.length : 0) + "/" + allCount
    color: Theme.inkFaint
    font.pixelSize: Theme.tiny
}
