pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// The song choice: a card for each song, and the start button.
Item {
    id: root
    required property WAMStartUI script

    GridView {
        id: grid
        width: parent.width
        height: 2 * cellHeight
        cellWidth: Math.floor(width / 3)
        cellHeight: Math.round(400 * Design.u)
        interactive: count > 6
        clip: true
        model: root.script.choice.songs
        delegate: Item {
            id: song
            required property int index
            required property var modelData
            readonly property bool isChosen: root.script.choice.chosen === modelData.name
            width: grid.cellWidth
            height: grid.cellHeight

            Card {
                anchors.fill: parent
                anchors.margins: Theme.smallGap
                radius: 1.5 * Theme.radius
                color: song.isChosen ? "#fff3c4" : Theme.card
                border.color: song.isChosen ? Theme.accent : Theme.line
                border.width: song.isChosen ? Math.round(10 * Design.u) : Theme.hairline
                pressable: true
                onClicked: root.script.select(song.modelData.name)

                MoleBurrow {
                    id: mole
                    y: parent.height - 0.8 * height
                    width: Math.round(Math.min(280 * Design.u, 0.42 * parent.width))
                    kind: song.index
                    scarf: song.index
                    face: song.isChosen ? MolePicture.Laughing : MolePicture.Asleep
                    rise: song.isChosen ? 1 : 0.8
                    Behavior on rise { NumberAnimation { duration: Theme.quick } }
                }
                Label {
                    id: name
                    x: mole.width + Theme.gap
                    y: Theme.smallGap
                    width: parent.width - x
                    text: song.modelData.name
                    color: song.isChosen ? Theme.accent : Theme.ink
                    font.pixelSize: 68 * Design.u
                    strong: true
                }
                MoleTune {
                    x: name.x
                    y: parent.height - height - Theme.smallGap
                    width: name.width
                    height: Math.round(130 * Design.u)
                    holes: song.modelData.holes
                }
                Icon {
                    objectName: "chosen:" + song.modelData.name
                    visible: song.isChosen
                    name: "circle-check"
                    color: Theme.accent
                }
            }
        }
    }
    PushButton {
        anchors.horizontalCenter: parent.horizontalCenter
        y: grid.height + Theme.gap
        width: Math.round(650 * Design.u / scale)
        scale: Math.max(1, 1.35 * Design.u / Theme.handUnit)
        transformOrigin: Item.Top
        icon: "play"
        text: "开始"
        onClicked: root.script.Star()
    }
}
