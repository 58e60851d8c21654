import QtQuick
import Engine
import Teaching

// A song of the catalogue in the song picker.
Item {
    id: root
    required property var model
    required property SelectSing picker

    width: ListView.view.width
    height: Math.round(196 * Theme.handUnit)

    Picture {
        id: poster
        x: Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        width: Theme.touch
        height: width
        radius: Theme.smallRadius
        address: root.model.sing_Poster
        placeholder: "music"
        PressBase { anchors.fill: parent; onClicked: row.clicked() }
    }
    ListRow {
        id: row
        anchors { fill: parent; leftMargin: poster.x + poster.width + Theme.gap - inset }
        title: root.model.sing_Title
        note: root.model.sing_Composer
        mark: root.model.ID === root.picker.markedId
        onClicked: root.picker.OnMusicClick(root.model.ID, root.model.sing_Title)
    }
}
