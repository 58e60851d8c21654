import QtQuick
import Engine

// The root of every page file (see Pages.h). It fills its place, keeps touches from what lies below, has the keyboard
// while it is on top, and closes with the back key: `Page { id: page; PageHeader { onBack: page.close() } ... }`.
// A BackHandler of its own comes before that. A Pages.Panel has neither ground nor back key, only fades in and out, and takes
// taps until it is gone.
PageBase {
    id: root
    property color color: Theme.paper
    readonly property bool covering: placement !== Pages.Panel
    /// Where a bar may float under what heads the page; 0 where it belongs above the lower edge.
    property real barTop: 0
    default property alias content: ground.data

    anchors.fill: parent

    BackHandler { enabled: root.isOpen && root.covering && root.placement !== Pages.Tab; onBack: root.close() }
    KeyboardLayer { active: root.isOpen && root.covering }

    MouseArea {
        anchors.fill: parent
        visible: root.covering && root.isOpen
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    Rectangle {
        id: ground
        x: root.covering ? Math.round((1 - root.presence) * width) : 0
        width: root.width
        height: root.height
        opacity: root.covering ? 1 : root.presence
        color: root.covering ? root.color : "transparent"
    }
    MouseArea { // a page that comes or goes takes no taps, but one that goes leaves them to what it uncovers
        anchors.fill: root.isOpen ? parent : ground
        visible: root.covering && (root.presence < 1 || !root.isOpen)
    }
}
