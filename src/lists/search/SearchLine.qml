import QtQuick
import Engine

// Under a SearchBar: what the list below has, or what is wrong.
Label {
    required property string error
    required property string heading

    anchors { left: parent.left; right: parent.right; margins: Theme.pagePadding; topMargin: Theme.gap }
    height: Math.round(72 * Design.u)
    font.pixelSize: Theme.small
    color: error !== "" ? Theme.bad : Theme.inkFaint
    text: error !== "" ? error : heading
}
