import QtQuick
import Engine
import Teaching

// A song or a chapter's heading of a textbook in the song picker.
Rectangle {
    id: root
    required property var model
    required property SelectSing picker
    readonly property bool heading: model.ID === 0

    width: ListView.view.width
    height: Math.round((heading ? 112 : 156) * Theme.handUnit)
    color: heading ? Theme.paperDeep : "transparent"

    Label {
        visible: root.heading
        anchors { left: parent.left; right: parent.right; margins: Theme.pagePadding; verticalCenter: parent.verticalCenter }
        text: root.model.sing_Title
        font.pixelSize: Theme.small
        strong: true
    }
    ListRow {
        visible: !root.heading
        anchors.fill: parent
        title: root.model.sing_Title
        mark: root.model.ID === root.picker.markedId
        onClicked: root.picker.OnMusicClick(root.model.ID, root.model.sing_Title)
    }
}
