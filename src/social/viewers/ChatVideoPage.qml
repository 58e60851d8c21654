import QtQuick
import Engine
import Media
import Social

// A message's video, upright and as large as fits, with its controls.
Page {
    id: page
    property alias videoUrl: script.videoUrl
    property alias localPath: script.localPath

    color: "black"

    ChatVideo { id: script }

    PageHeader {
        id: header
        color: Theme.nightInk
        onBack: script.ColseVideo()
    }
    VideoPicture {
        anchors { top: header.bottom; bottom: controls.top; bottomMargin: Theme.smallGap }
        width: parent.width
        player: script.player
        PressArea {
            anchors.fill: parent
            enabled: script.state === "ready"
            tint: "transparent"
            activeFocusOnTab: false
            onClicked: script.PauseOrPlay()
            PlayMark {
                anchors.centerIn: parent
                visible: parent.enabled && !script.player.running
                size: 220 * Design.u
                icon: script.player.state === VideoPlayer.Ended ? "rotate-ccw" : "play"
            }
        }
        ViewerNote {
            state: page.isOpen ? script.state : "ready"
            onRetry: script.Reload()
        }
    }
    VideoControls {
        id: controls
        anchors { bottom: parent.bottom; bottomMargin: Theme.gap }
        x: Theme.pagePadding
        width: parent.width - 2 * x
        enabled: script.state !== "failed"
        player: script.player
        jumps: false
        speeds: false
    }
}
