import QtQuick
import Engine

// A chapter's heading or a song of an open book. Its properties are the fields of a `startpracticing`.
Rectangle {
    id: root
    required property int index
    required property var model
    readonly property bool heading: model.isHeading
    signal clicked()

    height: Math.round(heading ? chapter.height + 60 * Design.u : Math.max(180 * Design.u, 156 * Theme.handUnit))
    color: heading ? Theme.paperDeep : "transparent"

    Label {
        id: chapter
        visible: root.heading
        anchors { left: parent.left; leftMargin: Theme.pagePadding; right: author.left; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
        text: root.heading ? root.model.text_Text : ""
        font.pixelSize: Theme.small
        strong: true
        wrapMode: Text.Wrap
    }
    Label {
        id: author
        visible: root.heading
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
        text: root.heading ? root.model.Composer : ""
        color: Theme.inkSoft
        font.pixelSize: Theme.tiny
    }
    Label {
        visible: !root.heading
        x: Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        text: String(root.model.number).padStart(2, "0")
        color: Theme.accent
    }
    ListRow {
        visible: !root.heading
        anchors { fill: parent; leftMargin: Math.round(104 * Design.u) }
        title: root.heading ? "" : root.model.text_Text
        note: root.model.Composer
        detail: root.model.level
        chevron: true
        onClicked: root.clicked()
    }
}
