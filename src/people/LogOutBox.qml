import QtQuick
import Engine
import People

// Asks before the log-out: open().
PromptBox {
    function open() { script.open() }

    title: "退出登录"
    text: "退出后，本机的练习和作品会保留。"
    accept: "退出"
    refuse: "取消"
    stays: true
    isOpen: script.isOpen
    onAccepted: script.OnSureClick()
    onRefused: script.OnRefuseClick()
    data: Tooltip { id: script }
}
