import QtQuick
import Engine

// The row of one account; the one in use has a tick.
ListRow {
    id: root
    property bool current: false

    inset: Theme.gap
    person: true

    Icon { visible: root.current; name: "circle-check"; color: Theme.accent }
}
