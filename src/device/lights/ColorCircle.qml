import QtQuick
import Engine

// A round marker whose middle stands at `place`. While enabled it can be dragged within `area`, and reports with getPos.
PressBase {
    id: root
    property point place
    property size area: Qt.size(256, 256)
    property color color: "transparent"
    signal getPos(point position)

    function setShowColor() { getPos(place) }

    x: place.x - width / 2
    y: place.y - height / 2
    width: Math.round(72 * Design.u)
    height: width
    onDragged: {
        const pointer = mapToItem(parent, point)
        place = Qt.point(Math.max(0, Math.min(area.width - 1, pointer.x)), Math.max(0, Math.min(area.height - 1, pointer.y)))
        setShowColor()
    }

    Rectangle {
        anchors.fill: parent
        radius: width / 2
        color: Theme.card
        border.color: Theme.inkOff
        border.width: Theme.hairline
        Rectangle { anchors { fill: parent; margins: Math.round(12 * Design.u) } radius: width / 2; color: root.color }
    }
}
