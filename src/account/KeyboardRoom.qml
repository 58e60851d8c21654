import QtQuick
import Engine

// Lifts what it holds while the soft keyboard would cover the field that is being typed in.
Item {
    id: root
    default property alias content: inner.data
    readonly property Item typing: Window.activeFocusItem
    property rect keyboard: Qt.inputMethod.keyboardRectangle

    Item {
        id: inner
        width: parent.width
        height: parent.height
        y: {
            if (root.keyboard.height <= 0 || !root.typing)
                return 0
            const edge = root.mapFromItem(null, 0, root.keyboard.y).y - Theme.bigGap
            const bottom = root.typing.mapToItem(inner, 0, root.typing.height).y
            return Math.min(0, edge - bottom)
        }
        Behavior on y { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
    }
}
