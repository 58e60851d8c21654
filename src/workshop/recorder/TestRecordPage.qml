import QtQuick
import Engine
import Workshop

// Two buttons that record the screen, and where the film lies.
Page {
    id: page

    TestRecord { id: script }

    PageHeader { title: "录屏测试"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 900 * Design.u
        spacing: Theme.gap
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: script.recording ? "正在录制…" : "没有录制"
            font.pixelSize: Theme.heading
            strong: true
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: script.audioDevice ? "声音：" + script.audioDevice : "没有声音输入，只录画面"
            color: Theme.inkSoft
        }
        PushButton { width: parent.width; icon: "video"; text: "开始录制"; enabled: !script.recording; onClicked: script.StartClick() }
        PushButton { width: parent.width; kind: "plain"; icon: "square"; text: "停止并保存"; enabled: script.recording; onClicked: script.EndClick() }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.WrapAnywhere
            text: script.file
            color: Theme.inkSoft
        }
    }
}
