import QtQuick
import Engine
import Library
import Media

// A song's demo video, as wide as the screen.
Page {
    id: page
    color: Theme.night

    SingViio { id: script }

    PageHeader {
        id: header
        title: script.musicname
        color: Theme.nightInk
        onBack: page.close()
    }
    VideoView {
        player: script.player
        width: page.width
        height: Math.min(implicitHeight, controls.y - header.height - Theme.gap)
        y: Math.round((header.height + controls.y - height) / 2)
    }
    VideoControls {
        id: controls
        player: script.player
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding }
    }
}
