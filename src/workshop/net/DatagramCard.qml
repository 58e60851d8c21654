import QtQuick
import Engine

// The last datagram, and the button that begins to listen.
Card {
    id: root
    property bool listening
    property string hex
    property string words
    signal listen()

    Column {
        width: parent.width
        spacing: Theme.smallGap
        PushButton {
            width: parent.width
            kind: "plain"
            icon: "ear"
            text: root.listening ? "正在接收" : "开始接收"
            enabled: !root.listening
            onClicked: root.listen()
        }
        Repeater {
            model: [root.hex, root.words]
            Label {
                required property string modelData
                width: parent.width
                visible: text !== ""
                text: modelData.slice(0, 500)
                wrapMode: Text.WrapAnywhere
                maximumLineCount: 4
                color: Theme.inkSoft
            }
        }
    }
}
