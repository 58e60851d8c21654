import QtQuick
import Engine
import Account

// A profile's cover; a melody on a dark ground while there is none.
PressArea {
    id: root
    property alias address: picture.address

    objectName: "cover"
    tint: "transparent"
    activeFocusOnTab: false

    Rectangle {
        anchors.fill: parent
        visible: !picture.ready
        color: Theme.night
        clip: true
        FlowingStaff {
            anchors { fill: parent; topMargin: root.height / 5 }
            space: root.height / 18
            line: Theme.inkSoft
            ink: Theme.line
            accent: "#e8834f"
        }
    }
    Picture {
        id: picture
        objectName: "coverPicture"
        anchors.fill: parent
        opacity: ready ? 1 : 0
    }
}
