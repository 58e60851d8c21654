import QtQuick
import Engine

// A button that is an icon. `filled` sets it on a round ground; `badge` counts what is new; `hint` names it for
// screen readers. It is as large as a finger needs, whatever the icon's `size`.
PressBase {
    id: root
    property string icon
    property string hint
    property real size: Theme.icon
    property color color: Theme.ink
    property bool filled: false
    property color ground: Theme.card
    property int badge: 0

    implicitWidth: Math.max(Theme.touch, 2 * size)
    implicitHeight: implicitWidth
    activeFocusOnTab: enabled
    Accessible.role: Accessible.Button
    Accessible.name: hint

    Rectangle {
        anchors.fill: parent
        anchors.margins: root.filled ? 0 : 6 * Design.u
        radius: height / 2
        visible: root.filled || root.pressed
        color: root.filled ? (root.pressed ? Qt.darker(root.ground, 1.1) : root.ground) : Theme.tint
    }
    Icon {
        id: icon
        anchors.centerIn: parent
        name: root.icon
        size: root.size
        color: root.enabled ? root.color : Theme.inkOff
    }
    Badge {
        count: root.badge
        anchors.horizontalCenter: icon.right
        anchors.verticalCenter: icon.top
    }
    FocusRing { radius: height / 2 }
}
