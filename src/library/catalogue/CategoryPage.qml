import QtQuick
import Engine
import Device
import Library
import Shell

// The songs of one category, and the way to the other six.
Page {
    id: page

    LibraryPages { id: pages }
    CategoryGrid { id: script }

    PageHeader {
        id: header
        title: script.title
        onBack: page.close()
        IconButton { icon: "search"; hint: "搜索曲目"; onClicked: pages.sousuoClick() }
        PianoButton { look: EditorPages.SongLook }
    }
    CategoryBar { id: categories; anchors { top: header.bottom; left: grid.left; right: grid.right } marks: true }
    SongGrid {
        id: grid
        anchors { top: categories.bottom; topMargin: Theme.smallGap; bottom: parent.bottom }
        source: script.songs
        emptyText: "这个分类还没有曲目"
    }
}
