import QtQuick
import Engine
import Lists

// A row below a search box: an earlier search, which can be deleted, or a title in which the `typed` text stands out.
PressArea {
    id: root
    property string title
    property string typed
    property bool isHistory: false
    signal removed()

    height: Math.round(148 * Design.u)

    Icon {
        id: sign
        x: Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        name: root.isHistory ? "history" : "search"
        size: 52 * Design.u
        color: Theme.inkFaint
    }
    Label {
        id: words
        anchors { left: sign.right; leftMargin: Theme.gap; right: end.left; verticalCenter: parent.verticalCenter }
        textFormat: Text.StyledText // the title is escaped
        text: PreSeachPrefab.IneputColor(root.isHistory ? "" : root.typed, root.title)
        color: root.isHistory ? Theme.ink : Theme.inkFaint
    }
    IconButton {
        id: end
        anchors { right: parent.right; rightMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
        icon: root.isHistory ? "x" : "arrow-up-left"
        hint: root.isHistory ? "删除记录" : "搜索这一首"
        size: 48 * Design.u
        color: Theme.inkFaint
        onClicked: root.isHistory ? root.removed() : root.clicked()
    }
    Rectangle {
        anchors { left: words.left; right: parent.right; rightMargin: Theme.pagePadding; bottom: parent.bottom }
        height: Theme.hairline
        color: Theme.line
    }
}
