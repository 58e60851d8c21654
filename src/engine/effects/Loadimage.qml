import QtQuick
import Engine

// An Icon that turns clockwise, `speed` degrees a second, while it is seen. For "under way" there is Spinner.
Icon {
    id: root
    property real speed: 360

    name: "loader-circle"

    FrameAnimation {
        running: root.visible
        onTriggered: root.rotation = (root.rotation + root.speed * frameTime) % 360
    }
}
