import QtQuick
import Engine
import Practice

// The force table of auto-play. Its edits belong to the settings panel, which saves or drops them.
Rectangle {
    id: root
    required property PlaySettings script
    readonly property real fieldWidth: (form.innerWidth - 8 * Theme.smallGap) / 9
    signal scaleAsked()

    implicitHeight: heading.height + form.contentHeight + footer.height + 3 * Theme.gap
    radius: 1.5 * Theme.radius
    color: Theme.paper

    MouseArea { anchors.fill: parent } // a touch between the controls is not one beside the panel
    PanelHeading {
        id: heading
        x: Theme.pagePadding
        y: Theme.gap
        width: parent.width - 2 * x
        text: "力度设置"
        onClosed: root.script.SetIntensityColse()
    }
    ScrolledForm {
        id: form
        anchors { left: parent.left; right: parent.right; top: heading.bottom; bottom: footer.top; bottomMargin: Theme.smallGap }

        Label { text: "各力度记号的强弱"; strong: true }
        ForceFields {
            script: root.script
            fieldWidth: root.fieldWidth
            names: ["FFF", "FF", "SF", "F", "MF", "MP", "P", "PP", "PPP"]
            labels: ["fff", "ff", "sf", "f", "mf", "mp", "p", "pp", "ppp"]
        }
        Label { text: "各音名的附加力度"; strong: true }
        ForceFields {
            script: root.script
            fieldWidth: root.fieldWidth
            names: ["Left3", "Left2", "Left1", "Central", "Right1", "Right2", "Right3"]
            labels: ["G", "A", "B", "C", "D", "E", "F"]
        }
        Label { text: "力度范围"; strong: true }
        Row {
            spacing: Theme.bigGap
            ForceFields {
                script: root.script
                fieldWidth: root.fieldWidth
                names: ["MAXPower", "MinPower"]
                labels: ["最大", "最小"]
            }
            ValueSlider {
                anchors.bottom: parent.bottom
                width: 4 * root.fieldWidth
                value: root.script.powerSlider
                onMoved: value => root.script.setPowerSlider(value)
            }
        }
    }
    Rectangle { // else the heading that ends there seems to name the footer
        visible: !form.atYEnd
        anchors.bottom: form.bottom
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
    Item {
        id: footer
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding; bottomMargin: Theme.gap }
        height: Theme.touch

        Row {
            spacing: Theme.gap
            Label { anchors.verticalCenter: parent.verticalCenter; text: "左手" }
            NumberStepper {
                name: "左手力度"
                text: root.script.leftPower
                onStepped: isAdd => root.script.LeftpowerAdd(isAdd)
            }
            Label { anchors.verticalCenter: parent.verticalCenter; text: "右手" }
            NumberStepper {
                name: "右手力度"
                text: root.script.rightPower
                onStepped: isAdd => root.script.RightpowerAdd(isAdd)
            }
        }
        Row {
            anchors.right: parent.right
            spacing: Theme.gap
            PushButton {
                kind: "plain"
                icon: "gauge"
                text: "整体力度"
                onClicked: root.scaleAsked()
            }
            PushButton {
                text: "完成"
                onClicked: root.script.SetIntensityColse()
            }
        }
    }
}
