import QtQuick
import Engine
import Shell

Page {
    pianoButton: false
    ComingPage {
        title: "消息"
        text: "在这里和老师、同学聊天，\n收作业和通知。"
        lit: 5
    }
}
