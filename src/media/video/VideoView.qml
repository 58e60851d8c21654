import QtQuick
import Engine
import Media
import Shell

// The picture of a VideoPlayer on a dark ground, with what is seen while it loads, stalls or has failed. Give it a width;
// its height follows the video's shape unless set.
Rectangle {
    id: root
    required property VideoPlayer player
    readonly property bool failed: player.state === VideoPlayer.Failed

    implicitHeight: Math.round(player.videoSize.width > 0 ? width * player.videoSize.height / player.videoSize.width : width * 9 / 16)
    color: "black"

    VideoPicture {
        anchors.fill: parent
        player: root.player
    }
    RetryOnline { failed: root.visible && root.failed; onRetry: root.player.reopen() }
    Rectangle {
        anchors.fill: parent
        visible: root.failed || root.player.stalled || root.player.state === VideoPlayer.Loading
        color: Theme.tag
        Column {
            anchors.centerIn: parent
            spacing: Theme.gap
            Spinner {
                visible: !root.failed
                anchors.horizontalCenter: parent.horizontalCenter
                color: Theme.nightInk
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                text: root.failed ? Texts.loadFailed : Texts.loading
                color: Theme.nightInk
                font.pixelSize: Theme.small
            }
            PushButton {
                visible: root.failed
                anchors.horizontalCenter: parent.horizontalCenter
                small: true
                text: "重试"
                onClicked: root.player.play()
            }
        }
    }
}
