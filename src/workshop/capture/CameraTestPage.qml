import QtQuick
import Engine
import Media
import Workshop

// The camera's picture, and buttons for the front and the back camera and for the way out.
Page {
    id: page

    CameraManager { id: script }

    PageHeader { id: header; title: "摄像头测试"; onBack: page.close() }
    CameraView { id: view; anchors.top: header.bottom; width: parent.width; camera: script.camera; mirrored: script.camera.index === 1 }
    Column {
        anchors { top: view.bottom; topMargin: Theme.bigGap; horizontalCenter: parent.horizontalCenter }
        width: 720 * Design.u
        spacing: Theme.gap
        PushButton { width: parent.width; kind: "plain"; text: "前置摄像头"; onClicked: script.Change("ForWard") }
        PushButton { width: parent.width; kind: "plain"; text: "后置摄像头"; onClicked: script.Change("Back") }
        PushButton { width: parent.width; kind: "danger"; text: "退出应用"; onClicked: script.Change("Close") }
    }
}
