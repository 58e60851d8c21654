pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The first four collected works or songs, under their title and the button that shows all of them.
Item {
    id: root
    required property CreateCollect block
    readonly property bool ready: block.tiles.state === "ready"

    width: parent.width
    height: heading.height + grid.height

    Label {
        id: heading
        x: Theme.pagePadding
        height: Theme.touch
        verticalAlignment: Text.AlignVCenter
        text: root.block.title
        font.pixelSize: Theme.heading
        strong: true
    }
    PushButton {
        objectName: "全部" + root.block.title
        anchors { right: parent.right; rightMargin: Theme.pagePadding - side }
        visible: root.ready
        kind: "quiet"
        text: "全部"
        onClicked: root.block.OnAllDataClick()
    }
    FourTiles {
        id: grid
        y: heading.height
        height: root.ready ? cellHeight : Math.round((root.block.tiles.state === "failed" ? 600 : 420) * Design.u)
        interactive: false
        source: root.block.tiles
        emptyText: "暂无收藏内容～"
        emptyIcon: root.block.ofWorks ? "star" : "heart"
        delegate: CollectedTile { isWork: root.block.ofWorks }
    }
}
