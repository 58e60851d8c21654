import QtQuick
import Engine
import Device

// A bar or square of the picker, painted by its children. Places count from 0 to 1; `picked` may lie beyond.
PressBase {
    id: root
    property point marker
    property alias markerColor: circle.color
    default property alias paint: ground.data
    signal picked(real x, real y)

    function pick() { picked(point.x / width, point.y / height) }

    height: Math.round(56 * Design.u)
    reach: Math.max(0, (Theme.touch - height) / 2 - Theme.smallGap / 2)
    onDown: pick()
    onDragged: pick()

    Item { id: ground; anchors.fill: parent }
    Rectangle { anchors.fill: parent; color: "transparent"; border.color: Theme.line; border.width: Theme.hairline }
    ColorCircle { id: circle; enabled: false; place: Qt.point(root.marker.x * root.width, root.marker.y * root.height) }
}
