import QtQuick
import Engine
import Lists
import Library
import Works

// The delegate for one entry of the collections, a work or a song.
TileCell {
    id: root
    required property int index
    required property var creative
    required property var musicAB
    property bool isWork: false

    WorkTile {
        anchors { fill: parent; margins: Theme.smallGap / 2 }
        visible: root.isWork
        record: root.creative
        position: Math.max(0, root.index)
        marked: false
    }
    PressArea {
        anchors { fill: parent; margins: Theme.smallGap / 2 }
        visible: !root.isWork
        radius: Theme.smallRadius
        tint: "transparent"
        scale: pressed ? 0.97 : 1
        Accessible.name: song.title
        subject: song.songId
        onClicked: song.click()

        MusiceNameClick { id: song; record: root.musicAB }
        TileFace {
            picture: song.poster
            placeholder: "music"
            title: song.title
            note: song.note.replace(" · ", "\n")
            IconButton {
                anchors { right: parent.right; bottom: parent.bottom; margins: 12 * Design.u }
                width: Math.round(80 * Design.u)
                height: width
                reach: (Theme.touch - width) / 2
                visible: song.canListen
                filled: true
                icon: "play"
                hint: "试听"
                size: 44 * Design.u
                subject: song.songId
                onClicked: song.SatisfiedClick()
            }
        }
    }
}
