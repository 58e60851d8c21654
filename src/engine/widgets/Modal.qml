import QtQuick
import Engine

// What every box over a page shares: the shade, the grip on touches and on the keyboard, the back key. For widgets.
FocusScope {
    id: root
    property bool isOpen: false
    signal dismissed() // the back key
    signal touched()   // beside the box
    property Item before // had the keyboard
    property bool grip: false // a moment longer: the second half of a double tap is not for what lies below

    anchors.fill: parent
    z: 200
    visible: isOpen || grip
    opacity: isOpen ? 1 : 0
    function take() {
        if (!isOpen || !visible || activeFocus)
            return
        before = Window.activeFocusItem
        forceActiveFocus()
    }
    onVisibleChanged: take()
    onIsOpenChanged: {
        take()
        if (isOpen) {
            grip = true
        } else {
            release.restart()
            if (before)
                before.forceActiveFocus()
        }
    }
    Timer { id: release; interval: 300; onTriggered: root.grip = root.isOpen }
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
    MouseArea { // over the box once it is answered
        anchors.fill: parent
        z: 1000
        visible: !root.isOpen
    }
}
