import QtQuick
import Engine
import Works

// What the piano is playing for the user. It floats above the tab bar, or where the page on top has its `barTop`.
Page {
    id: page

    Playing { id: script }

    Rectangle {
        id: bar
        objectName: "listeningBar"
        readonly property bool sounding: script.state === Playing.Sounding
        readonly property Item tabArea: (Stacking.sceneOf(page) as Scene)?.tabArea ?? null
        readonly property real headEnd: (Pages.top as Page)?.barTop ?? 0

        x: Math.round((page.width - width) / 2)
        y: headEnd > 0 ? headEnd + Theme.smallGap : (tabArea ? tabArea.height : page.height) - height - Theme.bigGap
        width: Math.min(page.width - 2 * Theme.pagePadding, 1242 * Design.u)
        height: Math.round(176 * Design.u)
        radius: height / 2
        color: Theme.night

        MouseArea { anchors.fill: parent; z: page.isOpen ? 0 : 1 } // while the bar fades, its buttons take no taps
        IconButton {
            id: play
            x: (bar.height - height) / 2
            anchors.verticalCenter: parent.verticalCenter
            visible: script.state !== Playing.Loading
            filled: true
            size: Math.round(60 * Design.u)
            ground: Theme.accent
            color: Theme.accentInk
            icon: bar.sounding ? "pause" : "play"
            hint: bar.sounding ? "暂停" : "播放"
            onClicked: script.OnPlayClick()
        }
        Spinner {
            anchors.centerIn: play
            visible: !play.visible
            size: Theme.icon
            color: Theme.nightInk
        }
        Column {
            anchors { left: play.right; leftMargin: Theme.gap; right: close.left; verticalCenter: parent.verticalCenter }
            Label {
                width: parent.width
                text: script.title
                color: Theme.nightInk
                strong: true
            }
            Label {
                width: parent.width
                text: ({[Playing.Loading]: Texts.loading, [Playing.Sounding]: "钢琴正在弹奏", [Playing.Paused]: "已暂停",
                        [Playing.Stopped]: "已停止", [Playing.WaitingForPiano]: "等待连接钢琴"})[script.state]
                color: Theme.inkOff
                font.pixelSize: Theme.tiny
            }
        }
        IconButton {
            id: close
            x: bar.width - width - play.x
            anchors.verticalCenter: parent.verticalCenter
            size: Math.round(60 * Design.u)
            color: Theme.nightInk
            icon: "x"
            hint: "关闭"
            onClicked: script.OnRemoveClick()
        }
    }
}
