import QtQuick
import Engine
import Practice

// The start screen of whack-a-mole, scene "WAM".
Scene {
    id: root
    readonly property int panelWidth: Math.min(width - 2 * Theme.pagePadding, 2900 * Design.u)
    readonly property int panelY: 270 * Design.u
    designSize: Qt.size(2366, 1688)

    WAMStartUI { id: start; onPianoMissed: pianoPrompt.open() }
    BackHandler { onBack: start.Return() }

    Meadow { anchors.fill: parent; horizon: 600 * Design.u; unit: 1.3 * Design.u }
    MoleKeyboard {}

    MoleMenu { anchors.fill: parent; visible: start.panel === WAMStartUI.Menu; script: start }
    Item {
        anchors.fill: parent
        visible: start.panel !== WAMStartUI.Menu

        IconButton {
            x: Theme.pagePadding
            anchors.verticalCenter: heading.verticalCenter
            icon: "chevron-left"
            hint: "返回"
            size: 80 * Design.u
            filled: true
            onClicked: start.Return()
        }
        MoleLettering {
            id: heading
            anchors.horizontalCenter: parent.horizontalCenter
            y: Theme.bigGap
            text: start.panel === WAMStartUI.SongSelection ? "选一首曲子" : "怎么玩"
            size: 92 * Design.u
        }
        MoleHelp {
            anchors.horizontalCenter: parent.horizontalCenter
            y: root.panelY
            width: root.panelWidth
            visible: start.panel === WAMStartUI.IntroductionInterface
        }
        MoleSongs {
            anchors.horizontalCenter: parent.horizontalCenter
            y: root.panelY
            width: root.panelWidth
            visible: start.panel === WAMStartUI.SongSelection
            script: start
        }
    }
    MolePianoPrompt { id: pianoPrompt }
}
