import QtQuick
import Engine
import Practice

// The body of the settings panel.
Rectangle {
    id: root
    required property PlaySettings script
    property bool autoPlay: false
    property bool replay: false

    color: Theme.paper

    MouseArea { anchors.fill: parent } // a touch between the controls is not one beside the panel
    PanelHeading {
        id: heading
        x: Theme.pagePadding
        y: Theme.gap
        width: parent.width - 2 * x
        text: "练习设置"
        onClosed: root.script.setBgShow(false)
    }
    ScrolledForm {
        id: form
        anchors { left: parent.left; right: parent.right; top: heading.bottom; bottom: answers.top; bottomMargin: Theme.smallGap }

        OptionRow {
            id: hand
            title: "练习声部"
            enabled: !root.replay
            choices: ["双手", "右手", "左手"]
            currentIndex: root.replay ? 0 : root.script.playType
            onChosen: index => root.script.PlayType(index)
        }
        Item {
            width: parent.width
            height: Theme.touch
            Label {
                anchors.verticalCenter: parent.verticalCenter
                text: "速度"
            }
            NumberStepper {
                id: tempo
                x: hand.titleWidth
                name: "速度"
                text: root.script.BpmText
                onStepped: isAdd => isAdd ? root.script.bpmAdd() : root.script.bpmLoss()
            }
            Label {
                anchors { left: tempo.right; leftMargin: Theme.gap; verticalCenter: parent.verticalCenter }
                text: "每分钟的四分音符数"
                font.pixelSize: Theme.small
                color: Theme.inkFaint
            }
        }
        OptionRow {
            choices: root.script.bpmPresets
            currentIndex: root.script.bpmPreset
            onChosen: index => root.script.bpmType(index)
        }
        OptionRow {
            title: "灯光"
            enabled: !root.autoPlay
            choices: ["按键灯", "提示灯", "关灯"]
            currentIndex: root.script.lightType
            onChosen: index => root.script.lightGetValue(index)
        }
        OptionRow {
            title: "按键声音"
            choices: ["应用不发声", "应用发声"]
            currentIndex: root.script.isMute
            onChosen: index => root.script.muteGetValue(index)
        }
        OptionRow {
            title: "自动弹奏声部"
            enabled: root.autoPlay
            choices: ["两手都弹", "只弹左手", "只弹右手"]
            currentIndex: root.script.zdPlayType
            onChosen: index => root.script.zdPlayTypeGetValue(index)
        }
        OptionRow {
            title: "自动弹奏内容"
            enabled: !root.autoPlay
            choices: ["曲谱", "我的弹奏"]
            currentIndex: root.replay ? 1 : root.script.zdPlayPath
            onChosen: index => root.script.zdPlayPathGetValue(index)
        }
        OptionRow {
            title: "自动弹奏音源"
            choices: ["应用", "钢琴"]
            currentIndex: root.script.soundType
            onChosen: index => root.script.zdSoundType(index)
        }
    }
    Rectangle {
        visible: !form.atYEnd
        anchors.bottom: form.bottom
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
    PushButton {
        anchors { left: parent.left; leftMargin: Theme.pagePadding; verticalCenter: answers.verticalCenter }
        kind: "plain"
        icon: "sliders-horizontal"
        text: "力度设置"
        onClicked: root.script.SetIntensity()
    }
    Row {
        id: answers
        anchors { right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding; bottomMargin: Theme.gap }
        spacing: Theme.gap
        PushButton {
            kind: "plain"
            text: "取消"
            onClicked: root.script.setNotSure()
        }
        PushButton {
            text: "确定"
            onClicked: root.script.setSure(false)
        }
    }
}
