import QtQuick
import Engine
import Live

// The pictures of one user of the room, on a dark ground, with a spinner until the first has come.
Rectangle {
    // "" is the own camera.
    property alias userId: picture.userId
    // False: the view is free and shows only its ground.
    property alias active: picture.active
    // Fills the view and cuts off the rest of the picture, instead of fitting all of it in.
    property alias fill: picture.fill
    readonly property alias hasPicture: picture.hasPicture

    implicitHeight: Math.round(width * 3 / 4)
    color: "black"

    VideoOneManger {
        id: picture
        anchors.fill: parent
    }
    Spinner {
        visible: picture.active && !picture.hasPicture
        anchors.centerIn: parent
        color: Theme.nightInk
    }
}
