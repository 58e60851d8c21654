import QtQuick
import Engine

// A card beside the tabs that slides into its place, under the icon and label of its tab. Its children form a column.
Rectangle {
    id: root
    property bool isOpen: false
    property string icon
    property string title
    default property alias content: column.data
    signal closeClicked()

    visible: isOpen
    radius: Theme.radius
    color: Theme.card
    border { color: Theme.line; width: Theme.hairline }
    transform: Translate { id: shift }
    onIsOpenChanged: if (isOpen) entrance.restart()

    ParallelAnimation {
        id: entrance
        NumberAnimation { target: shift; property: "x"; from: -2 * Theme.bigGap; to: 0; duration: Theme.slide; easing.type: Easing.OutCubic }
        NumberAnimation { target: root; property: "opacity"; from: 0; to: 1; duration: Theme.slide }
    }
    BackHandler { enabled: root.isOpen; onBack: root.closeClicked() }

    Item {
        id: header
        width: parent.width
        height: Math.round(168 * Design.u)
        Row {
            x: Theme.pagePadding
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.gap
            Icon { anchors.verticalCenter: parent.verticalCenter; name: root.icon; color: Theme.accent }
            Label { text: root.title; font.pixelSize: Theme.heading; strong: true }
        }
        IconButton {
            anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
            icon: "x"
            hint: "关闭"
            color: Theme.inkSoft
            onClicked: root.closeClicked()
        }
        Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Theme.hairline; color: Theme.line }
    }
    KeyboardRoom {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        clip: true
        Flickable {
            anchors.fill: parent
            contentHeight: column.height + 2 * Theme.pagePadding
            boundsBehavior: Flickable.StopAtBounds
            Column {
                id: column
                y: Theme.pagePadding
                anchors.horizontalCenter: parent.horizontalCenter
                width: Math.min(parent.width - 2 * Theme.pagePadding, 1400 * Design.u)
            }
        }
    }
}
