import QtQuick
import Engine

// Says that the game needs a piano, and offers the connection panel.
PromptBox {
    text: Texts.noPiano
    accept: "连接钢琴"
    refuse: "取消"
    onAccepted: Pages.open("ble")
}
