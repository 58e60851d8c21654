import QtQuick
import Engine

// How many are new: hidden at 0, "99+" above 99. `dot: true` shows only that there is something.
Rectangle {
    property int count: 0
    property bool dot: false

    visible: dot || count > 0
    width: dot ? height : Math.max(height, label.implicitWidth + 22 * Design.u)
    height: Math.round(dot ? 22 * Design.u : 1.4 * Theme.tiny)
    radius: height / 2
    color: Theme.accent

    Label {
        id: label
        anchors.centerIn: parent
        visible: !parent.dot
        text: parent.count > 99 ? "99+" : parent.count
        color: Theme.accentInk
        font.pixelSize: Theme.tiny
        strong: true
    }
}
