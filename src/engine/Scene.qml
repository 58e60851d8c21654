import QtQuick
import Engine

// The root of every scene file: as large as the screen, opaque and warm. A SceneEntry names it.
Rectangle {
    /// The size that the scene was drawn for. It is Design.size while the scene is the topmost shown one.
    property size designSize: width > height ? Qt.size(2688, 1878) : Qt.size(1242, 2688)
    /// What it shows is no smaller on a short or a turned phone: the scene has room for less then, and arranges itself.
    property bool handSized: height > width
    /// Where pages are opened; null in a scene that takes none. Only the main scene has a place for tabs.
    property Item pageArea: pages
    property Item tabArea: null
    /// A page covers all of the scene: what is costly to keep going binds its `visible` to this.
    property bool covered: false

    width: Device.screen.width
    height: Device.screen.height
    color: Theme.paper

    KeyboardLayer {}

    // Nothing reaches the scenes below.
    MouseArea {
        anchors.fill: parent
        onWheel: wheel => wheel.accepted = true
    }
    Item {
        id: pages
        anchors.fill: parent
        z: Stacking.PageLevel
    }
}
