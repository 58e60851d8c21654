import QtQuick
import Engine
import Shell

Page {
    ComingPage {
        title: "直播"
        text: "在这里上直播课，\n老师弹的每个音都会传到你的钢琴上。"
        lit: 4
    }
}
