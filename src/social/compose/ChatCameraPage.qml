import QtQuick
import Engine
import Media
import Social

// The chat's camera: what it sees and a shutter, then the photo or video with "重拍" and "发送".
Page {
    id: page
    readonly property bool reviewing: script.step === Photo.PhotoReview || script.step === Photo.VideoReview
    readonly property bool recording: script.step === Photo.Recording

    color: "black"

    Photo { id: script }
    BackHandler { enabled: page.reviewing; onBack: script.OnCHildReturnClick() }

    Item {
        anchors { top: header.bottom; bottom: controls.top }
        width: parent.width
        CameraView {
            anchors.fill: parent
            opacity: still.ready ? 0 : 1 // it stays on for another take
            camera: script.camera
        }
        Picture {
            id: still
            anchors.fill: parent
            visible: page.reviewing && script.player.state !== VideoPlayer.Playing
            address: script.picture
            fill: Picture.Fit
            ground: "transparent"
            placeholder: ""
        }
        VideoPicture {
            anchors.fill: parent
            visible: script.step === Photo.VideoReview
            player: script.player
        }
        Column {
            anchors.centerIn: parent
            visible: script.step === Photo.NotAllowed
            spacing: Theme.gap
            Label { text: "当前没有相机访问权限，请在设置中打开"; color: Theme.nightInk; font.pixelSize: Theme.small }
            PushButton {
                anchors.horizontalCenter: parent.horizontalCenter
                small: true
                text: "重试"
                onClicked: script.OpenStart()
            }
        }
    }
    PageHeader {
        id: header
        title: page.recording ? Qt.formatTime(new Date(0, 0, 0, 0, 0, script.shutter.seconds), "mm:ss") : ""
        color: Theme.nightInk
        onBack: script.RefuseClick()
        IconButton {
            visible: script.step === Photo.Aiming && script.camera.count > 1
            icon: "switch-camera"
            hint: "切换摄像头"
            color: Theme.nightInk
            onClicked: script.Change()
        }
    }
    Item {
        id: controls
        anchors.bottom: parent.bottom
        width: parent.width
        height: Math.round(520 * Design.u)

        Label {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: shutter.top; bottomMargin: Theme.smallGap }
            visible: shutter.visible && shutter.enabled
            text: page.recording ? "松开结束" : "轻触拍照，长按摄像"
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
        ShutterButton {
            id: shutter
            anchors.centerIn: parent
            anchors.verticalCenterOffset: Theme.smallGap
            visible: script.step === Photo.Aiming || script.step === Photo.Recording
            enabled: page.recording || script.camera.state === Camera.Running
            button: script.shutter
            recording: page.recording
        }
        Spinner {
            anchors.centerIn: shutter
            visible: script.step === Photo.Saving
            color: Theme.nightInk
        }
        Row {
            anchors.centerIn: shutter
            visible: page.reviewing
            spacing: Theme.bigGap
            PushButton { width: 400 * Design.u; kind: "plain"; icon: "undo-2"; text: "重拍"; onClicked: script.OnCHildReturnClick() }
            PushButton { width: 400 * Design.u; icon: "send-horizontal"; text: "发送"; onClicked: script.OnChildSendClick() }
        }
    }
}
