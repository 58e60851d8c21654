import QtQuick
import Engine
import Social

// A voice message: the longer, the wider. A tap plays or stops it.
BubbleGround {
    id: root
    required property OneMessgeAttribute message
    required property real room
    readonly property int audio: ChatAudio.key === message.key ? ChatAudio.state : ChatAudio.Silent

    objectName: "voiceBubble"
    mine: message.mine
    width: Math.round(Math.min((340 + 56 * Math.sqrt(Math.min(message.seconds, 60))) * Design.u, room))
    height: Math.round(116 * Design.u)

    Icon {
        id: sign
        anchors.verticalCenter: parent.verticalCenter
        x: Math.round(30 * Design.u)
        visible: root.audio !== ChatAudio.Loading
        name: root.audio === ChatAudio.Sounding ? "circle-stop" : root.audio === ChatAudio.Failed ? "volume-x" : "volume-2"
        size: 56 * Design.u
        color: root.audio === ChatAudio.Failed ? Theme.bad : Theme.accent
    }
    Spinner {
        anchors.centerIn: sign
        visible: !sign.visible
        size: sign.size
    }
    ProgressLine {
        anchors { left: sign.right; right: length.left; margins: Math.round(24 * Design.u); verticalCenter: parent.verticalCenter }
        height: Math.round(10 * Design.u)
        color: root.mine ? Theme.card : Theme.paperDeep
        value: root.audio === ChatAudio.Sounding ? ChatAudio.progress : 0
    }
    Label {
        id: length
        anchors { right: parent.right; rightMargin: sign.x; verticalCenter: parent.verticalCenter }
        text: root.message.seconds + "秒"
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    PressArea {
        anchors.fill: parent
        radius: root.radius
        reach: (Theme.touch - height) / 2
        Accessible.role: Accessible.Button
        Accessible.name: "语音"
        onClicked: root.message.Onclick()
    }
}
