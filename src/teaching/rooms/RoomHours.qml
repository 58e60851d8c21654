import QtQuick
import Engine

// A room's daily window, behind a clock.
Row {
    property alias text: label.text

    visible: text !== ""
    spacing: 12 * Design.u
    Icon { anchors.verticalCenter: parent.verticalCenter; name: "clock"; size: Theme.small; color: Theme.inkSoft }
    Label { id: label; color: Theme.inkSoft; font.pixelSize: Theme.small }
}
