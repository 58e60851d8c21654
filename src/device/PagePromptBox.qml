import QtQuick
import Engine
import Device

// Shows a PagePrompt. `accepted` comes from its button and from the back key; the script hides it.
PromptBox {
    id: root
    required property PagePrompt prompt

    isOpen: prompt !== null && prompt.shown
    text: prompt ? prompt.text : ""
    accept: "知道了"
    stays: true

    CentredText {
        visible: text !== ""
        text: root.prompt ? root.prompt.warning : ""
        color: Theme.warn
        maximumLineCount: 8
    }
}
