import QtQuick
import Engine

// A page over the page: slides in from the right edge with open() and out again with close(). Covers its parent and
// keeps touches from what lies below. How the user gets back is the page's own matter:
// `Sheet { id: sheet; PageHeader { title: "详情"; onBack: sheet.close() } BackHandler { onBack: sheet.close() } ... }`
// `isOpen` tells where it is heading; `opened` and `closed` come when it is there.
FocusScope {
    id: root
    property bool isOpen: false
    property color color: Theme.paper
    default property alias content: page.data
    property real turn: 0
    // A page that was opened from the sheet lies over it.
    readonly property bool buried: isOpen && Pages.top !== null && Pages.top.buries(root, turn)
    signal opened()
    signal closed()

    anchors.fill: parent
    z: (buried ? Stacking.BuriedSheetLevel : Stacking.SheetLevel) + turn
    visible: false

    function open() {
        if (!visible)
            page.x = width
        turn = Stacking.nextTurn()
        isOpen = visible = true
        move.to = 0
        move.restart()
    }
    function close() {
        if (!isOpen)
            return
        isOpen = false
        move.to = width
        move.restart()
    }

    KeyboardLayer { active: root.isOpen }
    Rectangle {
        id: page
        x: root.width
        width: root.width
        height: root.height
        color: root.color
        MouseArea {
            anchors.fill: parent
            hoverEnabled: true
            acceptedButtons: Qt.AllButtons // the middle one would paste into a field below
            onWheel: wheel => wheel.accepted = true
        }
    }
    MouseArea { // a sheet that comes or goes takes no taps, but one that goes leaves them to what it uncovers
        anchors.fill: root.isOpen ? parent : page
        visible: move.running
    }
    NumberAnimation {
        id: move
        target: page
        property: "x"
        duration: Theme.slide
        easing.type: Easing.OutCubic
        onFinished: {
            root.visible = root.isOpen
            if (root.isOpen)
                root.opened()
            else
                root.closed()
        }
    }
}
