import QtQuick
import Engine

// The title of a panel and its close button.
Item {
    id: root
    property alias text: title.text
    signal closed()

    width: parent.width
    height: Theme.touch

    Label {
        id: title
        anchors.verticalCenter: parent.verticalCenter
        font.pixelSize: Theme.heading
        strong: true
    }
    IconButton {
        anchors { right: parent.right; rightMargin: -Theme.smallGap; verticalCenter: parent.verticalCenter }
        icon: "x"
        hint: "关闭" + title.text
        onClicked: root.closed()
    }
}
