import QtQuick
import Engine
import Device
import Workshop

// A strip of lights over the keys that they belong to.
Page {
    id: page

    CLR { id: script }

    PageHeader { title: "灯带测试"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: parent.width
        LightStrip { width: parent.width; height: Math.round(60 * Design.u); lights: script.ledarr }
        PianoKeyboard { width: parent.width; height: Math.round(width / 9) }
        Item { width: 1; height: Theme.bigGap }
        PushButton { anchors.horizontalCenter: parent.horizontalCenter; width: 720 * Design.u; icon: "play"; text: "开始"; onClicked: script.Change() }
        Item { width: 1; height: Theme.gap }
        PushButton { anchors.horizontalCenter: parent.horizontalCenter; width: 720 * Design.u; kind: "plain"; text: "记录按键颜色"; onClicked: script.logKeyColours() }
    }
}
