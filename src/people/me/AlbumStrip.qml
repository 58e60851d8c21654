pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account

// The album's first pictures in one row; hidden while there are none.
PressArea {
    id: root
    readonly property int places: 5
    readonly property int side: (width - 2 * row.x - (places - 1) * row.spacing) / places

    visible: CurrentUser.album.length > 0
    height: side + Theme.gap
    tint: "transparent"
    activeFocusOnTab: false

    Row {
        id: row
        x: Theme.gap
        spacing: Theme.smallGap
        Repeater {
            model: CurrentUser.album.slice(0, root.places)
            Picture {
                required property string modelData
                width: root.side
                height: width
                radius: Theme.smallRadius
                address: modelData
            }
        }
    }
}
