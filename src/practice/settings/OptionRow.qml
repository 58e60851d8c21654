import QtQuick
import Engine

// A named choice of the settings panel. While it is not enabled it is greyed and shows a lock.
Item {
    id: root
    property alias title: name.text
    property alias choices: bar.choices
    property alias currentIndex: bar.currentIndex
    readonly property real titleWidth: 400 * Design.u
    signal chosen(int index)

    width: parent.width
    height: Theme.touch
    opacity: enabled ? 1 : 0.5

    Label {
        id: name
        anchors.verticalCenter: parent.verticalCenter
    }
    Icon {
        visible: !root.enabled
        anchors { left: name.right; leftMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
        name: "lock"
        size: Theme.body
        color: Theme.inkSoft
    }
    SegmentBar {
        id: bar
        x: root.titleWidth
        width: parent.width - x
        onChosen: index => root.chosen(index)
    }
}
