import QtQuick
import Engine
import Works

// A work in a row of four: cover with its state, title and date. `record` is a CreativeCenter.
PressArea {
    id: root
    property alias record: work.record
    property alias position: work.index
    property bool marked: true // whether it says that it is public or in review

    radius: Theme.smallRadius
    tint: "transparent"
    scale: pressed ? 0.97 : 1
    Accessible.name: work.title
    subject: work.workId
    onClicked: work.OnGamesClick()
    onLongPressed: work.OnPosterClick()

    CreationPosters { id: work; index: 0 }

    TileFace {
        picture: work.cover
        placeholder: "clapperboard"
        title: work.title
        note: work.date
        Rectangle {
            visible: root.marked
            anchors { left: parent.left; top: parent.top; margins: 12 * Design.u }
            width: marker.implicitWidth + 28 * Design.u
            height: Math.round(52 * Design.u)
            radius: height / 2
            color: work.isPublic ? Theme.good : Theme.warn
            Label {
                id: marker
                anchors.centerIn: parent
                text: work.marker
                color: Theme.accentInk
                font.pixelSize: Theme.tiny
            }
        }
    }
}
