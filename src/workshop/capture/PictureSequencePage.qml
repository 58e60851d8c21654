import QtQuick
import Engine
import Media
import Workshop

// The camera's picture, and a button that records while it is held.
Page {
    id: page

    JPG { id: script }

    PageHeader { id: header; title: "连拍测试"; onBack: page.close() }
    CameraView { id: view; anchors.top: header.bottom; width: parent.width; camera: script.camera }
    PushButton {
        anchors { top: view.bottom; topMargin: Theme.bigGap; horizontalCenter: parent.horizontalCenter }
        width: 720 * Design.u
        icon: "camera"
        text: script.isPhoto ? "松开停止" : "按住录制"
        enabled: script.isPhoto || script.camera.state === Camera.Running
        onDown: script.OnPointerDown()
        onUp: script.StopRecording()
    }
}
