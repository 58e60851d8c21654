import QtQuick
import Engine
import Media
import Teaching

// The video of the certification form: an empty place, the upload's progress, or the player.
Item {
    id: root
    required property CertificationForm form

    implicitHeight: Math.round(Math.min(width * 9 / 16, 640 * Design.u))

    AddTile {
        anchors.fill: parent
        visible: root.form.videoStep === CertificationForm.NoVideo
        icon: "clapperboard"
        text: "选择作品"
        onClicked: root.form.OnUpVideo()
    }
    Rectangle {
        anchors.fill: parent
        visible: root.form.videoStep === CertificationForm.Uploading
        radius: Theme.smallRadius
        color: Theme.paperDeep
        Column {
            anchors.centerIn: parent
            spacing: Theme.gap
            Label { anchors.horizontalCenter: parent.horizontalCenter; text: "正在上传视频"; color: Theme.inkSoft; font.pixelSize: Theme.small }
            ProgressLine { width: root.width / 2; color: Theme.line; value: root.form.uploadedShare }
        }
    }
    VideoView {
        anchors.fill: parent
        visible: root.form.videoStep === CertificationForm.HasVideo
        player: root.form.videoplayer
        IconButton {
            anchors { left: parent.left; bottom: parent.bottom; margins: Theme.smallGap }
            icon: root.form.videoplayer.running ? "pause" : "play"
            hint: root.form.videoplayer.running ? "暂停" : "播放"
            size: 56 * Design.u
            filled: true
            onClicked: root.form.OnVideoPauseClick()
        }
    }
    PushButton {
        anchors { right: parent.right; bottom: parent.bottom; margins: Theme.smallGap }
        visible: root.form.videoStep !== CertificationForm.NoVideo
        small: true
        kind: "plain"
        text: "重新选择"
        onClicked: root.form.OnUpVideo()
    }
}
