import QtQuick
import Engine

// One of the ways out of the message tab, above its conversations.
PressArea {
    id: root
    property alias icon: sign.name
    property alias text: words.text
    property alias badge: count.count

    height: Math.round(156 * Design.u)
    radius: Theme.radius

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: root.radius
        color: Theme.card
        border { color: Theme.line; width: Theme.hairline }
    }
    Row {
        anchors.centerIn: parent
        spacing: Theme.smallGap
        Icon { id: sign; anchors.verticalCenter: parent.verticalCenter; size: 60 * Design.u; color: Theme.accent }
        Label { id: words; anchors.verticalCenter: parent.verticalCenter }
        Badge { id: count; anchors.verticalCenter: parent.verticalCenter }
    }
}
