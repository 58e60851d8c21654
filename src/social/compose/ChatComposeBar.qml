import QtQuick
import Engine
import Shell
import Social

// The bar at the bottom of the chat room: text with emoji, hold to talk, and the "more" panel. Declare it last in the page,
// and anchor the list to its `top`.
ComposeBar {
    id: root

    text: script.text
    placeholder: "输入消息"
    maximumLength: 5000
    maximumLines: 5
    onEdited: script.text = text
    onFilled: EditorPages.IntentShow("一条消息最多" + maximumLength + "字", 2)
    onSubmitted: script.send()

    leading: IconButton {
        icon: root.typing ? "mic" : "keyboard"
        hint: root.typing ? "语音" : "打字"
        color: Theme.inkSoft
        onClicked: {
            if (!root.typing)
                return root.begin()
            root.typing = false
            voice.prepare()
        }
    }
    substitute: TalkButton {
        anchors.fill: parent
        recorder: voice
        onDown: root.end()
    }
    more: Row {
        id: tiles
        readonly property real tileWidth: Math.floor(Math.min((root.width - 2 * Theme.gap) / 4, 320 * Design.u))
        x: Math.round((root.width - width) / 2)
        topPadding: Theme.smallGap
        bottomPadding: Theme.bigGap
        MoreTile { width: tiles.tileWidth; icon: "image"; text: "相册"; onClicked: { root.end(); script.OnPIctureClick() } }
        MoreTile { width: tiles.tileWidth; icon: "camera"; text: "拍摄"; onClicked: { root.end(); script.OnPhotoClick() } }
        MoreTile { width: tiles.tileWidth; icon: "music"; text: "作品"; onClicked: { root.end(); script.OnSendPricticeClick() } }
        MoreTile { width: tiles.tileWidth; icon: "notebook-pen"; text: "作业"; onClicked: { root.end(); script.OnHomeWorkClick() } }
    }

    ChatComposer { id: script }
    VoiceRecording { id: voice }
    VoiceOverlay {
        anchors.horizontalCenter: parent.horizontalCenter
        y: -Math.round((root.y + height) / 2)
        recorder: voice
    }
}
