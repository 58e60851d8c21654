import QtQuick
import Engine
import Works

// A work in the list below the player's video: a small cover beside its title and author. Give it a width.
PressArea {
    id: root
    required property var record

    objectName: "workRow"
    height: cover.height + 2 * Theme.smallGap
    onClicked: script.OnVideoButtonClick()

    CreatRank { id: script; record: root.record }

    Picture {
        id: cover
        x: Theme.pagePadding
        y: Theme.smallGap
        width: Math.round(400 * Design.u)
        height: WorkRowSize.coverHeightFor(width)
        radius: Theme.smallRadius
        address: script.cover
        placeholder: "piano"
    }
    Column {
        id: words
        anchors { left: cover.right; leftMargin: Theme.gap; right: listen.left; rightMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
        spacing: Math.round(Theme.smallGap / 2)
        Label {
            width: words.width
            text: script.title
            strong: true
            font.pixelSize: Theme.small
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
        Label {
            width: words.width
            text: script.nickname
            color: Theme.inkFaint
            font.pixelSize: Theme.tiny
            maximumLineCount: 1
        }
    }
    IconButton {
        id: listen
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
        width: Math.round(96 * Design.u)
        height: width
        reach: (Theme.touch - width) / 2
        filled: true
        icon: script.sounding ? "disc-3" : "headphones"
        hint: "用钢琴听"
        size: Math.round(50 * Design.u)
        ground: script.sounding ? Theme.accent : Theme.accentSoft
        color: script.sounding ? Theme.accentInk : Theme.accent
        rotation: script.sounding ? script.discDegrees : 0
        onClicked: script.OnLiveButtonClick()
    }
}
