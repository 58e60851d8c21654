import QtQuick
import Engine
import Media
import Workshop

// The camera's picture, the last datagram from a piano, and a button without effect.
Page {
    id: page

    Webcam_Test { id: webcam }
    Reception { id: reception }
    RoomClick { id: room }

    PageHeader { id: header; title: "摄像头与接收测试"; onBack: page.close() }
    Rectangle {
        id: background
        anchors { top: header.bottom; left: parent.left; right: parent.right }
        height: page.height / 2
        clip: true
        color: Theme.night
        CameraPicture {
            anchors.centerIn: parent
            width: Math.max(background.width, background.height * webcam.aspectRatio)
            height: width / webcam.aspectRatio
            camera: webcam.camera
        }
        Label {
            anchors.centerIn: parent
            visible: webcam.camera.state !== Camera.Running
            text: webcam.camera.trouble || "没有画面"
            color: Theme.nightInk
        }
    }
    Column {
        anchors { top: background.bottom; left: parent.left; right: parent.right; margins: Theme.pagePadding }
        spacing: Theme.gap
        DatagramCard {
            width: parent.width
            listening: reception.listening
            hex: reception.dataContent1
            words: reception.dataContent
            onListen: reception.___JieShou()
        }
        PushButton { width: parent.width; kind: "plain"; icon: "door-open"; text: "房间（没有动作）"; onClicked: room.onClick() }
    }
}
