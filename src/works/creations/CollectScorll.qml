pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The full grid of the collected works or songs, which slides in over the collections tab.
Sheet {
    id: root
    required property MyCollections collections

    Connections {
        target: root.collections
        function onAllOpened() { root.open() }
        function onAllClosed() { root.close() }
    }
    BackHandler { enabled: root.isOpen; onBack: root.collections.ReturnAll() }

    PageHeader { id: header; title: root.collections.allTitle; onBack: root.collections.ReturnAll() }
    FourTiles {
        anchors { top: header.bottom; bottom: parent.bottom }
        clip: true
        bottomMargin: 220 * Design.u
        source: root.collections.all
        emptyText: "暂无收藏内容～"
        emptyIcon: "star"
        delegate: CollectedTile { isWork: root.collections.allOfWorks }
    }
}
