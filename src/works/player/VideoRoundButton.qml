import QtQuick
import Engine

// The big button in the middle of a work's video.
IconButton {
    anchors.centerIn: parent
    filled: true
    size: Math.round(96 * Design.u)
    ground: Theme.shade
    color: Theme.nightInk
}
