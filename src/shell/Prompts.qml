import QtQuick
import Engine
import Shell

// The prompts of EditorPages, over all scenes.
Item {
    width: Device.screen.width
    height: Device.screen.height
    z: 1

    // Stays until EditorPages takes it away.
    component Notice: NoticeBar {
        property string prompt
        property string words
        property string icon
        readonly property string says: EditorPages.shown.includes(prompt) ? words : ""
        y: Device.landscape ? parent.height - height - Math.round(8 * Design.u) : Math.round(18 * Design.u) // over the keyboard, not the score
        duration: 0x7fffffff
        onSaysChanged: show(says, icon)
    }

    PromptBox {
        text: EditorPages.prompt
        accept: EditorPages.lacksPiano ? "连接钢琴" : "知道了"
        refuse: EditorPages.lacksPiano ? "知道了" : ""
        stays: true
        isOpen: EditorPages.shown.includes("ProtmptPage")
        onAccepted: EditorPages.lacksPiano ? EditorPages.connectPiano() : EditorPages.HintHide2()
        onRefused: EditorPages.HintHide2()
    }
    PromptBox {
        text: EditorPages.landscapePrompt
        accept: "知道了"
        stays: true
        isOpen: EditorPages.shown.includes("HorizontalScreenProtmptPage")
        onAccepted: EditorPages.OnHorizontalScreenProtmptPageHide()
    }
    Notice { id: notice; prompt: "IntentPrompt"; icon: EditorPages.noticeIcon; words: EditorPages.notice }
    Notice {
        prompt: "BlePromptBox"
        words: EditorPages.pianoPrompt
        icon: "piano"
        readonly property bool second: notice.visible // beside the other over the keyboard, else below it
        y: notice.y + (second && !Device.landscape ? notice.height + Theme.gap : 0)
        anchors.horizontalCenterOffset: second && Device.landscape ? -(notice.width + width) / 2 - Theme.gap : 0
    }
}
