import QtQuick
import Engine

// Text with emoji codes, and the bar that writes it.
GallerySection {
    title: "表情与输入栏"
    Column {
        width: parent.width
        spacing: Theme.gap
        EmojiTextNew { width: parent.width; content: "编号表情 [1F3B9]，未知的 [B2]"; color: Theme.inkSoft }
        Item {
            width: parent.width
            height: Math.round(300 * Design.u) + bar.height
            EmojiText { id: message; width: parent.width; maximumLineCount: 4; text: "弹得真好[#鼓掌][#鼓掌] 明天一起练琴吧[#钢琴][#音符]，不认识的[#代码]保持原样。" }
            ComposeBar {
                id: bar
                color: Theme.card
                onSubmitted: text => {
                    message.text = SystemUtil.IsInvaild(text)
                    bar.text = ""
                }
                leading: IconButton { icon: bar.typing ? "mic" : "keyboard"; color: Theme.inkSoft; onClicked: bar.typing = !bar.typing }
                substitute: PushButton { anchors.centerIn: parent; width: parent.width; kind: "plain"; text: "按住说话" }
                more: Row {
                    padding: Theme.gap
                    spacing: Theme.gap
                    IconButton { icon: "image"; filled: true; ground: Theme.paperDeep }
                    IconButton { icon: "camera"; filled: true; ground: Theme.paperDeep }
                }
            }
        }
    }
}
