import QtQuick
import Engine

// A panel that slides up from the lower edge, with its children in a column. open() and close(); its button, the back key
// and a touch beside it close it too.
Modal {
    id: root
    property alias title: heading.text
    property alias closeText: closer.text
    default property alias rows: column.data

    function open() { isOpen = true }
    function close() { isOpen = false }
    onDismissed: close()
    onTouched: close()

    PressBase { anchors.fill: panel }
    Rectangle {
        id: panel
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom }
        anchors.bottomMargin: -radius - (root.isOpen ? 0 : root.height / 6)
        width: Math.min(parent.width, 1242 * Theme.handUnit)
        height: closer.y + closer.height + Theme.pagePadding + radius
        radius: 1.5 * Theme.radius
        color: Theme.card
        Behavior on anchors.bottomMargin { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }

        Label {
            id: heading
            x: Theme.pagePadding
            y: Theme.gap
            width: parent.width - 2 * x
            height: Theme.touch
            verticalAlignment: Text.AlignVCenter
            font.pixelSize: Theme.heading
            strong: true
        }
        Column {
            id: column
            anchors { top: heading.bottom; left: heading.left; right: heading.right }
        }
        PushButton {
            id: closer
            anchors { top: column.bottom; topMargin: Theme.gap; left: heading.left; right: heading.right }
            kind: "plain"
            onClicked: root.close()
        }
    }
}
