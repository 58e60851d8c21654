import QtQuick
import Screens

// The piano's connection manager. One in the main scene.
Item {
    visible: false
    CommunicationManger {}
}
