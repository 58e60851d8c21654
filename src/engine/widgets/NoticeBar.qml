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
        if (!visible && text !== "")
            appear.restart()
        visible = text !== ""
        leave.restart()
    }

    z: Stacking.NoticeLevel
    visible: false
    anchors.horizontalCenter: parent?.horizontalCenter // the parent may go first
    y: Math.round(18 * Design.u) // over the header: nothing is hidden that is being read
    width: row.width + 2 * Theme.pagePadding
    height: Math.max(Theme.touch, label.height + 2 * Theme.gap)
    radius: Theme.touch / 2
    color: Theme.night

    NumberAnimation on opacity { id: appear; running: false; from: 0; to: 1; duration: Theme.slide }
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
        Item {
            anchors.verticalCenter: parent.verticalCenter
            width: label.width
            height: label.height
            CentredText {
                id: label
                room: Math.min(root.parent?.width ?? 0, 1242 * Design.u) - 4 * Theme.pagePadding - (sign.visible ? sign.width + row.spacing : 0)
                color: Theme.nightInk
                maximumLineCount: 3
            }
        }
    }
}
