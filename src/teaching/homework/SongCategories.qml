pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A group of the song picker's chooser: a heading, and a tile for each name.
Column {
    id: root
    property string heading
    property string icon
    property var names: []
    signal chosen(int index)

    width: parent.width
    spacing: Theme.smallGap

    Label { topPadding: Theme.gap; text: root.heading; color: Theme.inkSoft; font.pixelSize: Theme.small; strong: true }
    Grid {
        columns: 2
        spacing: Theme.smallGap
        Repeater {
            model: root.names
            Card {
                id: tile
                required property int index
                required property string modelData
                width: Math.floor((root.width - Theme.smallGap) / 2)
                pressable: true
                onClicked: root.chosen(index)
                Row {
                    height: Math.round(100 * Theme.handUnit)
                    spacing: Theme.smallGap
                    Icon { anchors.verticalCenter: parent.verticalCenter; name: root.icon; color: Theme.accent }
                    Label { anchors.verticalCenter: parent.verticalCenter; text: tile.modelData }
                }
            }
        }
    }
}
