import QtQuick
import Engine
import Device
import Shell
import Library

// The song library: the search, the ways to textbooks, favourites and categories, and all songs.
Page {
    LibraryPages { id: pages }
    PullRefttoRight { id: script }

    PageTitle { id: title; text: "曲库" }
    SearchEntry {
        id: search
        objectName: "librarySearch"
        beside: title
        anchors { right: piano.left; rightMargin: Theme.gap }
        text: "想弹哪一首？"
        onClicked: pages.sousuoClick()
    }
    PianoButton {
        id: piano
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: title.verticalCenter }
    }
    SongGrid {
        anchors { top: search.bottom; topMargin: Theme.smallGap; bottom: parent.bottom }
        source: script.songs
        tips: SongTips {}
        objectName: "allSongs"
        emptyText: "曲库里还没有曲目"
        header: LibraryHeader {}
    }
}
