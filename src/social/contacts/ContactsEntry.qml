import QtQuick
import Engine

// A row that leads to a page, with its icon where the rows of people have their picture.
PressArea {
    id: root
    property alias icon: sign.name
    property alias title: words.text
    property alias count: badge.count

    width: parent.width
    height: Math.round(180 * Design.u)

    Rectangle {
        id: disc
        x: Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        width: Math.round(132 * Design.u)
        height: width
        radius: width / 2
        color: Theme.accentSoft
        Icon { id: sign; anchors.centerIn: parent; color: Theme.accent }
    }
    Label {
        id: words
        anchors { left: disc.right; leftMargin: Theme.gap; verticalCenter: parent.verticalCenter }
    }
    Badge {
        id: badge
        anchors { left: words.right; leftMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
    }
}
