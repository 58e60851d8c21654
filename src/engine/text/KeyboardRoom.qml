import QtQuick
import Engine

// For forms: lifts all that it holds while the soft keyboard would cover the field that is being typed in.
Item {
    id: root
    default property alias content: inner.data
    readonly property Item typing: Window.activeFocusItem

    Item {
        id: inner
        width: parent.width
        height: parent.height
        y: root.typing ? -SoftKeyboard.overlap(root, root.typing.mapToItem(inner, 0, root.typing.height).y + Theme.bigGap) : 0
        Behavior on y { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
    }
}
