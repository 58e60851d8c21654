import QtQuick
import Device

// The piano's connection manager. One in the main scene.
Item {
    visible: false
    CommunicationManger {}
}
