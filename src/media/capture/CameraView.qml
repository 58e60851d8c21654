import QtQuick
import Engine
import Media

// What a Camera sees, on a dark ground, or that it is waking or has failed. A camera has one view at a time.
Rectangle {
    id: root
    required property Camera camera
    property bool mirrored: false
    readonly property bool failed: camera.state === Camera.Failed

    implicitHeight: Math.round(width * 9 / 16)
    color: "black"

    CameraPicture {
        anchors.fill: parent
        camera: root.camera
        transform: Scale { origin.x: root.width / 2; xScale: root.mirrored ? -1 : 1 }
    }
    Spinner {
        visible: root.camera.state === Camera.Opening
        anchors.centerIn: parent
        color: Theme.nightInk
    }
    Column {
        visible: root.failed
        anchors.centerIn: parent
        width: parent.width - 2 * Theme.gap
        spacing: Theme.gap / 2
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            text: root.camera.trouble
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
        PushButton {
            anchors.horizontalCenter: parent.horizontalCenter
            small: true
            text: "重试"
            onClicked: root.camera.open(root.camera.index)
        }
    }
}
