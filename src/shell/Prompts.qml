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
        y: Math.round(18 * Design.u) + (Device.landscape ? Theme.touch + Theme.gap : 0) // a wide header is full of controls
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
        y: notice.y + (notice.visible ? notice.height + Theme.gap : 0)
    }
}
