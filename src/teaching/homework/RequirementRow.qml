import QtQuick
import Engine
import Teaching

// One requirement of the homework form: its name, its number and its switch.
Item {
    id: root
    required property IssiueWork form
    required property int field
    property string name
    property string unit
    readonly property bool isOn: form.switches[field]

    width: parent.width
    height: input.height

    Label { anchors.verticalCenter: parent.verticalCenter; text: root.name; color: root.isOn ? Theme.ink : Theme.inkOff }
    InputField {
        id: input
        objectName: "requirement" + root.field
        anchors { right: toggle.left; rightMargin: Theme.gap }
        width: Math.round(440 * Design.u)
        enabled: root.isOn
        kind: "whole"
        placeholder: root.isOn ? "0" : "不要求"
        text: root.form.texts[root.field]
        onEdited: root.form.setText(root.field, input.text)
        Label { visible: root.isOn; text: root.unit; rightPadding: Theme.gap; color: Theme.inkFaint; font.pixelSize: Theme.small }
    }
    Toggle {
        id: toggle
        objectName: "requirementSwitch" + root.field
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        Accessible.name: root.name
        checked: root.isOn
        onToggled: root.form.PracticeRequireClick(root.field)
    }
}
