import QtQuick
import Engine

// What watches a field: counter, filters, and the lift above the soft keyboard.
GallerySection {
    title: "计数与过滤"
    Column {
        width: parent.width
        spacing: Theme.gap
        InputField {
            id: counted
            width: parent.width
            label: "计数，按钮随内容变色"
            placeholder: "最多二十个字"
            maximumLength: 20
            InputCount { id: count; anchors.verticalCenter: parent.verticalCenter; input: counted }
            IconButton { icon: "send"; color: submit.submitColor; onClicked: count.clear() }
        }
        CancelInputBox { id: submit; input: counted }
        InputField { id: latin; width: parent.width; label: "不接受汉字"; placeholder: "abc123" }
        CancelInputBoxload { input: latin }
        InputField { id: rude; width: parent.width; label: "敏感词"; text: "别叫人家笨蛋" }
        Label { width: parent.width; text: SystemUtil.IsInvaild(rude.text); color: Theme.inkSoft }
        InputField { id: lifted; width: parent.width; placeholder: "随软键盘升起" }
        KeyboardLift { field: lifted; panels: [lifted] }
    }
}
