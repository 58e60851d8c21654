pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// The 21 holes, an octave to a row with the lowest in front, and all that happens in them.
Item {
    id: root
    required property MoleGame game
    readonly property var hammerAges: game.hammerAges
    readonly property real signRoom: 190 * Design.u
    readonly property real pitch: Math.min((width - signRoom - 2 * Theme.gap) / 7, 450 * Design.u)
    readonly property real rowsLeft: (width - 7 * pitch + signRoom) / 2
    readonly property int moundWidth: Math.min(0.94 * pitch, 350 * Design.u)
    property int dug // the holes appear one by one, so that no frame has to paint them all

    NumberAnimation on dug { to: 21; duration: 700; running: root.visible }

    function xOf(hole: int): int { return rowsLeft + (hole % 7 + 0.5) * pitch - moundWidth / 2 }
    function yOf(hole: int): int { return (2.5 - Math.floor(hole / 7)) * height / 3 - 0.3 * moundWidth }

    MoleProp {
        anchors.centerIn: mole
        anchors.verticalCenterOffset: -0.04 * root.moundWidth
        width: Math.round(1.45 * root.moundWidth)
        height: Math.round(0.85 * root.moundWidth)
        visible: mole.visible
        shape: MoleProp.Glow
    }
    Repeater {
        model: ["低音", "中音", "高音"]
        MoleLettering {
            required property int index
            required property string modelData
            x: root.rowsLeft - root.signRoom
            y: root.yOf(7 * index) + 0.25 * root.moundWidth - height / 2
            text: modelData
            size: 54 * Design.u
            ink: Theme.inkSoft
        }
    }
    Repeater {
        model: 21
        MoleProp {
            required property int index
            x: root.xOf(index)
            y: root.yOf(index)
            width: root.moundWidth
            height: mole.height
            visible: index < root.dug
            shape: MoleProp.Mound
            hole: index
        }
    }
    MoleHit {
        x: root.xOf(hole)
        y: root.yOf(hole)
        width: root.moundWidth
        visible: hole >= 0
        hasMound: false
        hole: root.game.hitHole
        kind: root.game.hitKind
        age: root.game.hitAge
    }
    MoleBurrow {
        id: mole
        objectName: "mole"
        readonly property real seconds: root.game.moleSeconds
        x: root.xOf(hole)
        y: root.yOf(hole)
        width: root.moundWidth
        visible: hole >= 0
        hasMound: false
        hole: root.game.moleHole
        kind: root.game.moleKind
        face: root.game.moleFace
        rise: Math.min(1 - Math.pow(Math.max(0, 1 - 4 * seconds), 3), 5 * root.game.moleSecondsLeft) + 0.025 * Math.sin(5 * seconds)
        sway: face === MolePicture.Cheeky ? 5 * Math.sin(22 * seconds) : 0

        MoleLettering {
            x: 0.8 * mole.width
            y: -130 * mole.unit
            visible: root.game.moleBadge > 0 && mole.rise > 0.8
            text: "×" + root.game.moleBadge
            size: 44 * mole.unit
        }
    }
    Repeater {
        model: 22
        MoleHammer {
            required property int index
            readonly property bool isAstray: index === 21 // a key outside the holes strikes the lawn
            x: isAstray ? root.rowsLeft - root.signRoom / 2 : root.xOf(index) + root.moundWidth / 2
            y: isAstray ? root.height / 3 : root.yOf(index) + (index === root.game.hitHole ? -0.3 : 0.16) * root.moundWidth
            visible: age >= 0
            age: root.hammerAges[index]
            size: 0.95 * root.moundWidth
        }
    }
}
