import QtQuick
import Engine
import Works

// A draft in the list of drafts. `record` is a CreativeCenter. The button at its end does what a long press does.
PressArea {
    id: root
    property alias record: work.record

    implicitHeight: cover.height + 2 * Theme.gap
    Accessible.name: work.title
    onClicked: work.OnGamesClick()
    onLongPressed: work.OnPosterClick()

    CreationPosters { id: work; index: CreationPosters.InDrafts }

    Picture {
        id: cover
        x: Theme.pagePadding
        y: Theme.gap
        width: Math.round(320 * Theme.handUnit)
        height: Math.round(width * 9 / 16)
        radius: Theme.smallRadius
        address: work.cover
        placeholder: "piano"
    }
    Column {
        anchors { left: cover.right; right: more.left; leftMargin: Theme.gap; verticalCenter: cover.verticalCenter }
        Label {
            width: parent.width
            text: work.title !== "" ? work.title : "未命名作品"
            color: work.title !== "" ? Theme.ink : Theme.inkFaint
            strong: true
        }
        Label { width: parent.width; text: work.marker + " · " + work.video; color: Theme.inkSoft; font.pixelSize: Theme.tiny }
        Label { width: parent.width; text: work.date; color: Theme.inkFaint; font.pixelSize: Theme.tiny }
    }
    IconButton {
        id: more
        anchors { right: parent.right; rightMargin: Theme.pagePadding - 32 * Design.u; verticalCenter: cover.verticalCenter }
        icon: "ellipsis"
        hint: "发布或删除"
        color: Theme.inkSoft
        subject: root.subject
        onClicked: work.OnPosterClick()
    }
    Rectangle {
        anchors { left: cover.left; right: parent.right; rightMargin: Theme.pagePadding; bottom: parent.bottom }
        height: Theme.hairline
        color: Theme.line
    }
}
