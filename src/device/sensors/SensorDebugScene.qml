pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device
import Shell

// The force readings of the keys against their configured values.
Scene {
    id: root
    designSize: Qt.size(2366, 1688)

    TiaoshiManger { id: script }
    BackHandler { onBack: script.Retrun() }

    PageHeader {
        id: header
        title: "力度调试"
        onBack: script.Retrun()
        BleLinkState { link: script.link }
    }
    Column {
        x: Math.round((parent.width - width) / 2)
        y: Math.round(header.height + (keyboard.y - header.height - height) / 2)
        width: Math.min(parent.width - 2 * Theme.pagePadding, 2600 * Design.u)
        spacing: Theme.bigGap
        visible: script.file.state === "ready"

        Label { anchors.horizontalCenter: parent.horizontalCenter; text: "按下一个琴键，看它的力度读数"; color: Theme.inkSoft }
        Card {
            id: figures
            width: parent.width
            padding: Theme.pagePadding
            Row {
                Repeater {
                    model: ["琴键", "原始读数", "配置值", "系数", "实际力度"]
                    SensorFigure {
                        required property int index
                        required property string modelData
                        width: (figures.width - 2 * figures.padding) / 5
                        title: modelData
                        value: script.figures[index] ?? "—"
                    }
                }
            }
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Theme.gap
            InputField { id: key; width: 480 * Design.u; kind: "number"; placeholder: "键号 1–88"; maximumLength: 3; next: power }
            InputField {
                id: power
                width: 520 * Design.u
                kind: "number"
                placeholder: "新的配置值"
                maximumLength: 12
                onSubmitted: script.replace(key.text, power.text)
            }
            PushButton { anchors.verticalCenter: key.verticalCenter; kind: "plain"; text: "修改"; onClicked: script.replace(key.text, power.text) }
            PushButton { anchors.verticalCenter: key.verticalCenter; icon: "save"; text: "保存到文件"; onClicked: script.DateToText() }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            opacity: script.oldPower !== "" ? 1 : 0
            text: "配置值已改为 " + script.oldPower
            color: Theme.good
        }
    }
    PianoKeyboard {
        id: keyboard
        anchors.bottom: parent.bottom
        width: parent.width
        height: Math.round(Math.min(width / 9, 340 * Design.u))
        lights: script.lights
    }
    LoadView { anchors { topMargin: header.height; bottomMargin: keyboard.height } load: script.file }
    PromptBox { isOpen: script.messge !== ""; stays: true; text: script.messge; onAccepted: script.offMessgeBg() }
}
