import QtQuick
import Engine
import Live

// A round button with its name below it, for the dark room page. `lit` shows that something is on or under way.
PressArea {
    id: root
    property alias icon: button.icon
    property alias text: name.text
    property alias badge: button.badge
    property string hint: text
    property bool lit: false
    property color color: lit ? Stage.ground : Stage.ink

    width: Math.max(Math.round(216 * Design.u), Math.ceil(name.implicitWidth))
    height: name.y + name.height
    tint: "transparent"
    activeFocusOnTab: false
    Accessible.role: Accessible.Button
    Accessible.name: hint

    IconButton {
        id: button
        anchors.horizontalCenter: parent.horizontalCenter
        width: Theme.touch
        height: width
        size: Math.round(58 * Design.u)
        filled: true
        ground: root.lit ? Stage.ink : pressed || root.pressed ? Stage.glassPressed : Stage.glass
        color: root.color
        hint: root.hint
        onClicked: root.clicked()
    }
    Label {
        id: name
        y: button.height + Math.round(10 * Design.u)
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        font.pixelSize: Theme.tiny
        color: Stage.inkSoft
    }
}
