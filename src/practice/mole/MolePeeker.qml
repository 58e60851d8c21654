import QtQuick
import Practice

// A mole of the menus: it looks around, laughs, ducks and comes up again.
MoleBurrow {
    id: root
    property int restMs: 2000

    SequentialAnimation {
        running: root.visible
        loops: Animation.Infinite
        PauseAnimation { duration: root.restMs }
        PropertyAction { target: root; property: "face"; value: MolePicture.Laughing }
        PauseAnimation { duration: 700 }
        PropertyAction { target: root; property: "face"; value: MolePicture.Smiling }
        PauseAnimation { duration: root.restMs }
        PropertyAction { target: root; property: "face"; value: MolePicture.Cheeky }
        PauseAnimation { duration: 600 }
        NumberAnimation { target: root; property: "rise"; to: 0; duration: 220; easing.type: Easing.InQuad }
        PropertyAction { target: root; property: "face"; value: MolePicture.Smiling }
        PauseAnimation { duration: 500 }
        NumberAnimation { target: root; property: "rise"; to: 1; duration: 260; easing.type: Easing.OutCubic }
    }
}
