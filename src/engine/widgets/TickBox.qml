import QtQuick
import Engine

// A box to tick, with its text. A touch turns `checked` and raises toggled(checked); a binding that feeds it lives on.
// Children follow the text (a small quiet PushButton that opens the terms ...).
PressBase {
    id: root
    property bool checked: false
    property string text
    default property alias actions: slot.data
    signal toggled(bool checked)

    implicitWidth: row.implicitWidth
    implicitHeight: Math.round(100 * Design.u)
    reach: (Theme.touch - height) / 2
    activeFocusOnTab: enabled
    onClicked: {
        Widgets.assign(root, "checked", !checked)
        toggled(checked)
    }

    Row {
        id: row
        height: parent.height
        spacing: Theme.smallGap
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(56 * Design.u)
            height: width
            radius: Theme.smallRadius
            color: root.checked ? Theme.accent : root.pressed ? Theme.paperDeep : Theme.card
            border.width: root.checked ? 0 : Theme.hairline
            border.color: Theme.inkFaint
            Icon {
                anchors.centerIn: parent
                visible: root.checked
                name: "check"
                size: 44 * Design.u
                color: Theme.accentInk
            }
            FocusRing { around: root; radius: Theme.smallRadius + 4 * Design.u }
        }
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: root.text
            color: root.enabled ? Theme.inkSoft : Theme.inkOff
            font.pixelSize: Theme.small
        }
        Row {
            id: slot
            anchors.verticalCenter: parent.verticalCenter
        }
    }
}
