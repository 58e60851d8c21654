import QtQuick
import Engine
import Library
import Lists

// The collected songs of a DataSoureTui in one column. No page shows it yet.
PagedRows {
    emptyText: "暂无收藏内容～"
    delegate: ListRow {
        id: row
        required property var musicAB
        width: ListView.view.width
        picture: song.poster
        title: song.title
        note: song.note
        onClicked: song.click()
        MusiceNameClick { id: song; record: row.musicAB }
    }
}
