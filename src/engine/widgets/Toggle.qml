import QtQuick
import Engine

// On or off. A touch turns `checked` and raises toggled(checked); a binding that feeds it lives on.
PressBase {
    id: root
    property bool checked: false
    signal toggled(bool checked)

    implicitWidth: Math.round(128 * Design.u)
    implicitHeight: Math.round(76 * Design.u)
    reach: (Theme.touch - height) / 2
    activeFocusOnTab: enabled
    onClicked: {
        Widgets.assign(root, "checked", !checked)
        toggled(checked)
    }

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: !root.checked ? Theme.line : root.enabled ? Theme.accent : Theme.inkOff
        Rectangle {
            readonly property real gap: Math.round(7 * Design.u)
            y: gap
            x: root.checked ? parent.width - width - gap : gap
            width: parent.height - 2 * gap
            height: width
            radius: width / 2
            color: root.enabled ? Theme.card : Theme.paper
            Behavior on x { NumberAnimation { duration: Theme.quick } }
        }
    }
    FocusRing { radius: height / 2 }
}
