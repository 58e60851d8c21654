pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Library

// The seven categories, side by side. With `marks` the one that is shown stands out.
Row {
    id: root
    property bool marks: false

    LibraryPages { id: pages }

    Repeater {
        model: [{icon: "mic-vocal", text: "流行", label: "MusicTagpop", open: () => pages.ShowAllPop()},
                {icon: "piano", text: "古典", label: "MusicTagclass", open: () => pages.ShowAllClassical()},
                {icon: "clapperboard", text: "影视", label: "MusicTagfilm", open: () => pages.ShowAllFilm()},
                {icon: "flame", text: "热门", label: "MusicTagpopular", open: () => pages.ShowPopular()},
                {icon: "gamepad-2", text: "游戏", label: "MusicTaggame", open: () => pages.ShowAllGames()},
                {icon: "flower", text: "亚洲", label: "MusicTagasgain", open: () => pages.ShowAllAsianPop()},
                {icon: "disc-3", text: "自动演奏", label: "MusicTagauto", open: () => pages.ShowAllAutoPlay()}]
        PressArea {
            id: category
            required property var modelData
            readonly property bool marked: root.marks && pages.label === modelData.label
            // The long name has a fifth of the row, and the six others share the rest.
            width: root.width * (modelData.text.length > 2 ? 1 / 5 : 4 / 5 / 6)
            height: Math.round(212 * Design.u)
            radius: Theme.smallRadius
            onClicked: modelData.open()
            Column {
                anchors.centerIn: parent
                spacing: 12 * Design.u
                Rectangle {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: Math.round(116 * Design.u)
                    height: width
                    radius: width / 2
                    color: category.marked ? Theme.accent : Theme.paperDeep
                    Icon {
                        anchors.centerIn: parent
                        name: category.modelData.icon
                        size: 60 * Design.u
                        color: category.marked ? Theme.accentInk : Theme.ink
                    }
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: category.modelData.text
                    color: category.marked ? Theme.accent : Theme.inkSoft
                    font.pixelSize: Theme.tiny
                }
            }
        }
    }
}
