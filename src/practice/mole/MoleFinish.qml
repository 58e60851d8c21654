import QtQuick
import Engine
import Practice

// The end panel of whack-a-mole.
MolePanel {
    id: root
    required property MoleGame game
    readonly property bool wentWell: 2 * game.molesHit > game.moleCount

    kind: 2
    face: wentWell ? MolePicture.Laughing : MolePicture.Cheeky

    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        text: root.wentWell ? "真棒！" : "再试一次吧！"
        font.pixelSize: 100 * Design.u
        strong: true
    }
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: Theme.gap
        MoleProp { anchors.verticalCenter: parent.verticalCenter; width: Math.round(170 * Design.u); height: width }
        Label { text: root.game.points; color: Theme.accent; font.pixelSize: 170 * Design.u; strong: true }
    }
    Label {
        anchors.horizontalCenter: parent.horizontalCenter
        text: `${root.game.moleCount} 只地鼠，你打中了 ${root.game.molesHit} 只`
        color: Theme.inkSoft
        font.pixelSize: Theme.heading
    }
    Row {
        spacing: Theme.gap
        topPadding: Theme.smallGap
        PushButton { kind: "plain"; icon: "house"; text: "返回"; onClicked: root.game.returnmain() }
        PushButton {
            kind: root.wentWell ? "plain" : "accent"
            icon: "rotate-ccw"
            text: "重新开始"
            onClicked: root.game.restart()
        }
        PushButton { kind: root.wentWell ? "accent" : "plain"; icon: "play"; text: "下一局"; onClicked: root.game.next() }
    }
}
