import QtQuick
import Engine

// The way into a search, beside the `PageTitle` of a tab's page: it looks like the box that it opens.
PressArea {
    id: root
    required property Item beside
    property alias text: words.text

    anchors { left: beside.right; leftMargin: Theme.pagePadding; right: parent.right; rightMargin: Theme.pagePadding
              verticalCenter: beside.verticalCenter }
    height: Theme.touch
    radius: height / 2

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: root.radius
        color: Theme.card
        border { color: Theme.line; width: Theme.hairline }
    }
    Row {
        x: Theme.gap + 6 * Design.u
        anchors.verticalCenter: parent.verticalCenter
        spacing: Theme.smallGap
        Icon { anchors.verticalCenter: parent.verticalCenter; name: "search"; size: 56 * Design.u; color: Theme.inkSoft }
        Label {
            id: words
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, root.width - 2 * parent.x - x)
            color: Theme.inkFaint
        }
    }
}
