import QtQuick
import Engine
import Practice

// The menu of the start screen, between moles.
Item {
    id: root
    required property WAMStartUI script
    readonly property real side: (width - buttons.scale * buttons.width) / 2
    readonly property int moleWidth: Math.min(0.66 * side, 660 * Design.u)

    MoleTitle { anchors.horizontalCenter: parent.horizontalCenter; y: Math.round(130 * Design.u); size: Math.min(300 * Design.u, 0.105 * root.width) }

    MolePeeker { x: 0.04 * root.side; y: 720 * Design.u; width: 0.55 * root.moleWidth; kind: 0; scarf: 0; restMs: 1700 }
    MolePeeker { x: 0.92 * root.side - width; y: 930 * Design.u; width: root.moleWidth; kind: 1; scarf: 5; restMs: 2900 }
    MolePeeker { x: root.width - 0.04 * root.side - width; y: 720 * Design.u; width: 0.55 * root.moleWidth; kind: 3; scarf: 3; restMs: 2300 }
    MolePeeker { x: root.width - 0.92 * root.side; y: 930 * Design.u; width: root.moleWidth; kind: 2; scarf: 6; restMs: 3700 }

    Column {
        id: buttons
        anchors.horizontalCenter: parent.horizontalCenter
        y: Math.round(Math.min(690 * Design.u, root.height - 370 * Design.u - scale * height)) // above the keyboard
        width: Math.round(610 * Design.u / scale)
        spacing: 1.5 * Theme.smallGap
        scale: Math.max(1, 1.3 * Design.u / Theme.handUnit) // for small fingers
        transformOrigin: Item.Top
        PushButton { width: parent.width; icon: "play"; text: "新游戏"; onClicked: root.script.NewGames() }
        PushButton { width: parent.width; kind: "plain"; icon: "book-open"; text: "游戏说明"; onClicked: root.script.GameDescription() }
        PushButton { width: parent.width; kind: "plain"; icon: "log-out"; text: "退出"; onClicked: root.script.signout() }
    }
}
