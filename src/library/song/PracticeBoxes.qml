pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Library

// The choice of level and mode before a run, and the question when no piano is connected.
Item {
    id: root
    required property PracticeChooser script

    component Level: Column {
        id: level
        required property PracticeChooser chooser
        property string key
        property string title
        property string note
        property var modes: []

        bottomPadding: Theme.smallGap
        ListRow {
            width: level.width
            inset: 0
            line: false
            title: level.title
            note: level.note
            mark: level.chooser.levelKey === level.key
            onClicked: level.chooser.ZhunRuColor(level.key)
            Icon { name: level.chooser.levelKey === level.key ? "circle-check" : "circle"; color: level.chooser.levelKey === level.key ? Theme.accent : Theme.inkOff }
        }
        Row {
            spacing: Theme.smallGap
            Repeater {
                model: level.modes
                PushButton {
                    required property var modelData
                    objectName: modelData.key
                    width: Math.floor((level.width - 2 * Theme.smallGap) / 3)
                    small: true
                    kind: level.chooser.modeKey === modelData.key ? "accent" : "plain"
                    text: modelData.label
                    onClicked: level.chooser.modesec(modelData.key)
                }
            }
        }
    }

    PromptBox {
        isOpen: root.script.step === PracticeChooser.Choosing
        stays: true
        title: "练习模式"
        accept: "开始"
        refuse: "取消"
        onAccepted: root.script.OnSureLXMS()
        onRefused: root.script.OnCancelLXMS()
        Level {
            objectName: "songLevelProfessional"
            width: parent.width
            chooser: root.script
            key: "zhunye"
            title: "专业"
            note: "看着五线谱弹"
            modes: [{key: "zidong", label: "自动"}, {key: "gentan", label: "跟弹"}, {key: "ziyou", label: "自由"}]
        }
        Level {
            objectName: "songLevelBeginner"
            width: parent.width
            chooser: root.script
            key: "rum"
            title: "入门"
            note: "跟着落下的音符弹"
            modes: [{key: "Ruzidong", label: "自动"}, {key: "Rugentan", label: "跟弹"}]
        }
    }
    PromptBox {
        isOpen: root.script.step === PracticeChooser.AskingWithoutPiano
        stays: true
        title: "钢琴未连接"
        text: "没有钢琴就无法给你的弹奏打分，仍要进入吗？"
        accept: "仍要进入"
        refuse: "取消"
        onAccepted: root.script.BlueSureClick()
        onRefused: root.script.BlueCancelClick()
    }
}
