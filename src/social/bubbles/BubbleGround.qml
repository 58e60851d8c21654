import QtQuick
import Engine

// The ground of a bubble, tinted for the user's own.
Rectangle {
    property bool mine: false

    radius: Theme.radius
    color: mine ? Theme.accentSoft : Theme.card
    border.width: mine ? 0 : Theme.hairline
    border.color: Theme.line
}
