pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell
import Older

// The level toggles, and the grid of song folders below them.
Item {
    id: root
    required property LocalSongList list
    readonly property var levelColors: ({ "1": "#55af1e", "2": "#ee9e3a", "3": "#bc0f44", "4": "#761ed8" })

    Row {
        id: levels
        x: Theme.pagePadding
        Repeater {
            model: ["初级", "中级", "高级", "专业"]
            TickBox {
                required property int index
                required property string modelData
                width: (root.width - 2 * Theme.pagePadding) / 4
                text: modelData
                checked: root.list.isLevelChosen(index + 1)
                onToggled: on => root.list.setLevel(index + 1, on)
            }
        }
    }
    GridView {
        id: grid
        anchors { fill: parent; topMargin: levels.height + Theme.smallGap; leftMargin: Theme.pagePadding; rightMargin: Theme.pagePadding - Theme.gap }
        cellWidth: Math.floor(width / Math.max(1, Math.floor(width / (380 * Design.u))))
        cellHeight: cellWidth + Math.round(1.9 * (Theme.small + Theme.tiny))
        clip: true
        model: root.list.songs
        delegate: Column {
            id: cell
            required property var model
            width: grid.cellWidth - Theme.gap
            spacing: Theme.smallGap / 2
            Picture { width: cell.width; height: width; radius: Theme.smallRadius; address: cell.model.poster; placeholder: "music" }
            ProgressLine { width: cell.width; value: 1; fill: root.levelColors[cell.model.level] ?? Theme.line }
            Label { width: cell.width; text: cell.model.title; font.pixelSize: Theme.small; strong: true }
            Label { width: cell.width; text: cell.model.composer; font.pixelSize: Theme.tiny; color: Theme.inkFaint }
        }
    }
    LoadView { load: root.list.load; emptyText: "本机还没有这样的曲子" }
}
