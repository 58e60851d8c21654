import QtQuick
import Engine
import Practice

// How whack-a-mole is played, in three pictures.
Row {
    id: root
    readonly property int cardWidth: (width - 2 * spacing) / 3
    readonly property int moundWidth: 400 * Design.u
    readonly property int moundY: 310 * Design.u

    spacing: Theme.gap

    MoleHelpCard {
        width: root.cardWidth
        title: "看一看"
        text: "地鼠钻出来啦！\n记住它的颜色和数字"
        MoleBurrow { anchors.horizontalCenter: parent.horizontalCenter; y: root.moundY; width: root.moundWidth; hole: 9 }
    }
    MoleHelpCard {
        width: root.cardWidth
        title: "找一找"
        text: "跟着箭头，\n在钢琴上找到那个白键"
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.round(200 * Design.u)
            width: Math.min(parent.width - Theme.gap, 760 * Design.u)
            height: Math.round(300 * Design.u)
            radius: Theme.smallRadius
            color: "#8a5531"
            MoleKeys { anchors.fill: parent; anchors.margins: Theme.smallGap; first: 7; count: 5; hole: 9 }
            MoleProp {
                anchors.horizontalCenter: parent.horizontalCenter
                y: -0.8 * height
                width: Math.round(160 * Design.u)
                height: width
                shape: MoleProp.Arrow
                hole: 9
            }
        }
    }
    MoleHelpCard {
        width: root.cardWidth
        title: "敲一敲"
        text: "按下琴键得 100 分，\n按错了也不扣分"
        MoleBurrow {
            anchors.horizontalCenter: parent.horizontalCenter
            y: root.moundY
            width: root.moundWidth
            hole: 9
            face: MolePicture.Dizzy
            rise: 0.86
            MoleProp { x: -0.08 * parent.width; y: -0.4 * parent.width; width: 0.24 * parent.width; height: width }
            MoleProp { x: 0.86 * parent.width; y: -0.16 * parent.width; width: 0.18 * parent.width; height: width; hole: 0 }
            MoleHammer { x: 0.66 * parent.width; y: -0.26 * parent.width; size: 0.56 * parent.width; age: 0.15 }
        }
    }
}
