import QtQuick
import Engine

// The cover of a practice room, or the built-in one.
Picture {
    property string cover

    address: cover !== "" ? cover : "qrc:/qml/Teaching/room-cover.png"
    height: Math.round(width * 9 / 16)
    radius: Theme.radius
}
