import QtQuick
import Engine

// A member in the grid of a group's page; with `adds`, the button that invites more.
PressArea {
    id: root
    property string name
    property string face
    property string roleText
    property bool adds: false

    height: words.y + words.height + Theme.smallGap
    radius: Theme.smallRadius

    RoundPicture {
        id: portrait
        x: Math.round((parent.width - width) / 2)
        y: Theme.smallGap
        size: 144 * Design.u
        address: root.face
        placeholder: root.adds ? "plus" : "user-round"
    }
    Rectangle {
        id: tag
        visible: root.roleText !== ""
        anchors { horizontalCenter: portrait.horizontalCenter; verticalCenter: portrait.bottom }
        width: role.width + 24 * Design.u
        height: role.height
        radius: height / 2
        color: Theme.accentSoft
        Label { id: role; anchors.centerIn: parent; text: root.roleText; color: Theme.accent; font.pixelSize: Theme.tiny }
    }
    Label {
        id: words
        x: 8 * Design.u
        y: tag.y + tag.height
        width: parent.width - 2 * x
        horizontalAlignment: Text.AlignHCenter
        text: root.name
        elide: Text.ElideMiddle // telephone numbers, which new users are named by, differ at their ends
        color: Theme.inkSoft
        font.pixelSize: Theme.tiny
    }
}
