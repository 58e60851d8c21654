import QtQuick
import Engine

// Words on a cream plate with a brown edge, to be read against the meadow.
Rectangle {
    id: root
    property alias text: label.text
    property real size: Theme.heading
    property color ink: Theme.accent

    width: Math.round(Math.max(height, label.implicitWidth + 0.9 * size))
    height: Math.round(1.5 * size)
    radius: height / 2
    color: Theme.card
    border.color: "#7a4b2a"
    border.width: Math.max(1, Math.round(0.055 * size))

    Label {
        id: label
        anchors.centerIn: parent
        color: root.ink
        font.pixelSize: Math.max(1, Math.round(root.size))
        strong: true
    }
}
