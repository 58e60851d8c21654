import QtQuick
import Engine
import Teaching

Page {
    id: page

    RoomPrompt { id: script }
    PromptBox {
        isOpen: page.isOpen
        stays: true
        title: "去曲库练习"
        text: "你的弹奏会继续记录，从群聊可以回到练习房"
        accept: "去选曲"
        refuse: "取消"
        onAccepted: script.OnSureClick()
        onRefused: page.close()
    }
}
