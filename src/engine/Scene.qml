import QtQuick
import Engine

// The root of every scene file: as large as the screen, opaque and warm.
Rectangle {
    /// The size that the scene was drawn for. It is Design.size while the scene is the topmost shown one.
    property size designSize: width > height ? Qt.size(2688, 1878) : Qt.size(1242, 2688)

    width: Device.screen.width
    height: Device.screen.height
    color: Theme.paper

    // Nothing reaches the scenes below.
    MouseArea {
        anchors.fill: parent
        onWheel: wheel => wheel.accepted = true
    }
}
