import QtQuick
import Engine
import Media

// The camera's picture and a shutter.
Page {
    id: page
    readonly property bool recording: script.step === CameraApp.Recording

    color: "black"

    CameraApp { id: script }

    PageHeader {
        id: header
        title: page.recording ? Qt.formatTime(new Date(0, 0, 0, 0, 0, script.seconds), "mm:ss") : script.takesVideo ? "录像" : "拍照"
        color: Theme.nightInk
        onBack: page.close()
    }
    CameraView {
        anchors.top: header.bottom
        anchors.bottom: shutter.top
        anchors.bottomMargin: Theme.bigGap
        width: parent.width
        camera: script.camera
    }
    IconButton {
        id: shutter
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        anchors.bottomMargin: Theme.bigGap
        filled: true
        size: 100 * Design.u
        icon: page.recording ? "square" : script.takesVideo ? "video" : "camera"
        hint: "快门"
        ground: page.recording ? Theme.bad : Theme.card
        color: page.recording ? Theme.accentInk : Theme.ink
        enabled: page.recording || script.step === CameraApp.Aiming && script.camera.state === Camera.Running
        onClicked: script.pressShutter()
    }
}
