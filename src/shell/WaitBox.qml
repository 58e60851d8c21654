import QtQuick
import Engine

// Covers the screen during a web call whose outcome the user must see.
Modal {
    id: root
    property string text

    Card {
        anchors.centerIn: parent
        padding: Theme.bigGap
        Row {
            spacing: Theme.gap
            Spinner { size: Theme.icon }
            Label { text: root.text }
        }
    }
}
