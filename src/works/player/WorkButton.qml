import QtQuick
import Engine

// One of the buttons of a WorkHeading.
PushButton {
    height: Theme.touch
    small: true
    kind: "plain"
}
