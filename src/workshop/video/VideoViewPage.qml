import QtQuick
import Engine
import Live
import Workshop

// The own camera as the video service delivers it, and two buttons.
Page {
    id: page

    VideoViewScript { id: script }

    PageHeader { id: header; title: "视频画面测试"; onBack: page.close() }
    VideoView {
        id: view
        anchors.top: header.bottom
        width: parent.width
        active: script.enabled
    }
    Row {
        anchors { top: view.bottom; topMargin: 2 * Theme.gap; horizontalCenter: parent.horizontalCenter }
        spacing: Theme.gap
        PushButton { width: 420 * Design.u; text: "开始"; enabled: !script.enabled; onClicked: script.setEnabled(true) }
        PushButton { width: 420 * Design.u; text: "停止"; enabled: script.enabled; onClicked: script.setEnabled(false) }
    }
}
