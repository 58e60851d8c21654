import QtQuick
import Engine
import Workshop

// One button that asks for the microphone.
Page {
    id: page

    MicrophonePermission { id: script }

    PageHeader { title: "麦克风权限测试"; onBack: page.close() }
    PushButton { anchors.centerIn: parent; width: 720 * Design.u; icon: "mic"; text: "申请麦克风权限"; onClicked: script.Clicked() }
}
