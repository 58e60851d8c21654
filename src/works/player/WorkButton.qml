import QtQuick
import Engine

// One of the buttons of a WorkHeading.
PushButton {
    height: Theme.touch
    small: true
    side: 24 * Design.u // four of them share a row
    kind: "plain"
}
