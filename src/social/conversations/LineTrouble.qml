import QtQuick
import Engine
import Social

// A strip that says why no messages come; it takes no room while they do.
Rectangle {
    width: parent.width
    height: visible ? Math.round(104 * Design.u) : 0
    visible: words.text !== ""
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
        text: ConversationList.lineTrouble
        font.pixelSize: Theme.small
    }
}
