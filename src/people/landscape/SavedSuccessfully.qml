import QtQuick
import Engine
import People

// How a save of the personal information has ended. It goes by itself, or on its button.
PromptBox {
    required property SetPersonChild script

    title: script.message
    text: script.reason
    accept: "知道了"
    stays: true
    isOpen: script.Mess
    onAccepted: script.hide()
}
