import QtQuick
import Engine

// A strip that says why no messages come; it takes no room while `text` is empty.
Rectangle {
    id: root
    property alias text: words.text

    width: parent.width
    height: visible ? Math.round(104 * Design.u) : 0
    visible: text !== ""
    color: Theme.badSoft

    Icon {
        id: sign
        x: Theme.pagePadding
        anchors.verticalCenter: parent.verticalCenter
        name: "cloud-off"
        size: 48 * Design.u
        color: Theme.bad
    }
    Label {
        id: words
        anchors { left: sign.right; leftMargin: Theme.smallGap; right: parent.right; rightMargin: Theme.pagePadding
                  verticalCenter: parent.verticalCenter }
        font.pixelSize: Theme.small
    }
}
