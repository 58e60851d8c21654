import QtQuick
import Engine

// The top of a search page: the way back, the box, which takes the cursor at once, and the search button.
Item {
    id: root
    property string text
    property alias placeholder: box.placeholder
    signal back()
    signal edited(string typed)
    signal editingEnded()
    signal cleared()
    signal submitted()

    y: Theme.pagePadding
    width: parent.width
    height: box.height

    IconButton {
        id: backButton
        x: Theme.smallGap
        anchors.verticalCenter: box.verticalCenter
        icon: "chevron-left"
        hint: "返回"
        size: 76 * Design.u
        width: Theme.touch
        height: Theme.touch
        onClicked: root.back()
    }
    InputField {
        id: box
        anchors { left: backButton.right; right: go.left; rightMargin: Theme.smallGap }
        focus: true
        icon: "search"
        text: root.text
        onEdited: root.edited(text)
        onActiveFocusChanged: if (!activeFocus) root.editingEnded()
        onSubmitted: root.submitted()
        Component.onCompleted: Qt.callLater(begin)
        IconButton { // the field's own is there only while it has the cursor
            visible: box.text !== "" && !box.activeFocus
            width: 96 * Design.u
            reach: (Theme.touch - width) / 2
            icon: "x"
            hint: "清空"
            size: 52 * Design.u
            color: Theme.inkSoft
            onClicked: {
                root.cleared()
                box.begin()
            }
        }
    }
    PushButton {
        id: go
        anchors { right: parent.right; rightMargin: Theme.smallGap; verticalCenter: box.verticalCenter }
        kind: "quiet"
        small: true
        text: "搜索"
        onClicked: root.submitted()
    }
}
