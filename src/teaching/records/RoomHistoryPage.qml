pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

Page {
    property alias groupId: script.groupId

    RoomHistory { id: script }

    PageHeader { id: header; title: "练习历史"; onBack: script.Return() }
    PushButton { // stored openings are shown, and the server's could not be had
        id: again
        visible: script.openings.state === "ready" && script.openings.failure !== "" && !script.openings.busy
        anchors.top: header.bottom
        width: parent.width
        kind: "quiet"
        text: Texts.loadFailed
        onClicked: script.openings.reload()
    }
    PagedRows {
        anchors { top: again.visible ? again.bottom : header.bottom; bottom: parent.bottom }
        width: parent.width
        source: script.openings
        tips: PullTips { pullUpFrom: 8 }
        emptyText: "当前还没有历史练习房间哦~"
        emptyIcon: "history"
        delegate: PressArea {
            id: row
            required property int index
            required property var model
            width: ListView.view.width
            height: cover.height + 2 * Theme.gap
            subject: model.Id
            onClicked: script.onEntre(index)

            Picture {
                id: cover
                x: Theme.pagePadding
                y: Theme.gap
                width: Math.round(340 * Design.u)
                height: Math.round(216 * Theme.handUnit)
                radius: Theme.smallRadius
                placeholder: "piano"
                address: row.model.CoverImg
            }
            Column {
                anchors { left: cover.right; right: online.left; margins: Theme.gap; verticalCenter: parent.verticalCenter }
                spacing: 6 * Design.u
                Label { text: Qt.formatDate(row.model.CreateTime, "yyyy/M/d"); strong: true }
                Row {
                    width: parent.width
                    spacing: 12 * Design.u
                    RoundPicture { anchors.verticalCenter: parent.verticalCenter; size: 56 * Design.u; address: script.head }
                    Label { width: parent.width - x; text: row.model.Title + "练习房"; font.pixelSize: Theme.small }
                }
                RoomHours { text: script.windowOf(row.model.record) }
            }
            Label {
                id: online
                anchors { right: chevron.left; rightMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
                text: row.model.Online + "人"
                color: Theme.inkSoft
                font.pixelSize: Theme.small
            }
            Icon {
                id: chevron
                anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: parent.verticalCenter }
                name: "chevron-right"
                size: 52 * Design.u
                color: Theme.inkFaint
            }
            Rectangle { x: cover.x; anchors.bottom: parent.bottom; width: parent.width - 2 * x; height: Theme.hairline; color: Theme.line }
        }
    }
}
