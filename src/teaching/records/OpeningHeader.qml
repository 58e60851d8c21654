import QtQuick
import Engine
import Teaching

// Cover, title, window and introduction of one opening of a room, above its members.
Item {
    id: root
    property var heading: ({})

    height: Math.max(cover.height, words.height) + 2 * Theme.gap

    RoomCover { id: cover; x: Theme.pagePadding; y: Theme.gap; width: 400 * Design.u; radius: Theme.smallRadius; cover: root.heading.cover ?? "" }
    Column {
        id: words
        anchors { left: cover.right; leftMargin: Theme.gap; right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
        spacing: 6 * Design.u
        Label { width: parent.width; text: root.heading.title ?? ""; strong: true }
        RoomHours { text: root.heading.window ?? "" }
        Label {
            visible: text !== ""
            width: parent.width
            text: root.heading.profile ?? ""
            color: Theme.inkFaint
            font.pixelSize: Theme.small
            wrapMode: Text.Wrap
            maximumLineCount: 2
        }
    }
    Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Theme.hairline; color: Theme.line }
}
