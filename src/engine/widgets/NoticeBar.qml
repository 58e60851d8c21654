import QtQuick
import Engine

// A short word that goes away by itself: `NoticeBar { id: notice }`, then notice.show("已保存"). A new text takes the
// place of the old one. Takes no touches.
Rectangle {
    id: root
    property int duration: 2000
    readonly property bool isOpen: visible

    function show(text, icon) {
        label.text = text
        sign.name = icon || ""
        visible = text !== ""
        leave.restart()
    }

    z: 300
    visible: false
    enabled: false
    anchors.horizontalCenter: parent.horizontalCenter
    y: Math.round(parent.height * 0.14)
    width: row.width + 2 * Theme.pagePadding
    height: Math.max(Theme.touch, label.height + 2 * Theme.gap)
    radius: Theme.touch / 2
    color: Theme.night

    Timer {
        id: leave
        interval: root.duration
        onTriggered: root.visible = false
    }
    Row {
        id: row
        anchors.centerIn: parent
        spacing: Theme.smallGap
        Icon {
            id: sign
            visible: name !== ""
            anchors.verticalCenter: parent.verticalCenter
            size: 60 * Design.u
            color: Theme.nightInk
        }
        Label {
            id: label
            width: Math.min(implicitWidth, Math.min(root.parent.width, 1242 * Design.u) - 4 * Theme.pagePadding - (sign.visible ? sign.width + row.spacing : 0))
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.nightInk
            wrapMode: Text.Wrap
            maximumLineCount: 3
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
