import QtQuick
import Engine

// The wheel for a homework's deadline, at the lower edge.
Modal {
    id: root
    signal confirmed()
    signal cancelled()
    function show(year: int, month: int, day: int) { wheel.show(year, month, day) }

    onDismissed: cancelled()
    onTouched: cancelled()

    PressBase { anchors.fill: panel }
    Rectangle {
        id: panel
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: -radius }
        width: Math.min(root.width, 1700 * Design.u)
        height: content.height + Theme.bigGap + radius
        radius: 1.5 * Theme.radius
        color: Theme.card

        Column {
            id: content
            x: Theme.pagePadding
            width: parent.width - 2 * x
            Item {
                width: parent.width
                height: Math.round(204 * Theme.handUnit)
                PushButton { anchors.verticalCenter: parent.verticalCenter; kind: "plain"; small: true; text: "取消"; onClicked: root.cancelled() }
                Label { anchors.centerIn: parent; text: "截止日期"; font.pixelSize: Theme.heading; strong: true }
                PushButton { anchors { right: parent.right; verticalCenter: parent.verticalCenter } small: true; text: "确定"; onClicked: root.confirmed() }
            }
            DateWheel { id: wheel; width: parent.width; range: Calendar.FromToday }
        }
    }
}
