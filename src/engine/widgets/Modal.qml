import QtQuick
import Engine

// What every box over a page shares: the shade, the grip on touches and on the keyboard, the back key. For widgets.
FocusScope {
    id: root
    property bool isOpen: false
    signal dismissed() // the back key
    signal touched()   // beside the box
    property Item before // had the keyboard

    anchors.fill: parent
    z: 200
    visible: isOpen
    onVisibleChanged: {
        if (visible) {
            before = Window.activeFocusItem
            forceActiveFocus()
        } else if (before) {
            before.forceActiveFocus()
        }
    }
    Keys.onEscapePressed: dismissed()
    Keys.onPressed: event => event.accepted = true
    BackHandler { enabled: root.isOpen; onBack: root.dismissed() }

    Rectangle {
        anchors.fill: parent
        color: Theme.shade
    }
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
        onClicked: root.touched()
    }
}
