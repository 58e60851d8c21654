pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Teaching

Page {
    id: page
    property alias openingId: script.openingId

    StudentPerson { id: script }

    PageHeader {
        id: header
        title: script.members.count > 0 || script.members.state === "empty" ? "房间成员(" + script.members.backingCount + ")" : "房间成员"
        onBack: page.close()
    }
    PagedTiles {
        id: grid
        anchors { fill: parent; topMargin: header.height; leftMargin: Theme.gap; rightMargin: Theme.gap }
        source: script.members
        columns: 5
        cellHeight: Math.round(290 * Design.u)
        tips: PullTips { releaseToRefresh: "加载更多中 ..."; releaseForMore: "加载更多"; pullUpFrom: 0 }
        emptyText: "还没有用户练习哦~"
        emptyIcon: "users"
        delegate: Item {
            id: cell
            required property var model
            width: grid.cellWidth
            height: grid.cellHeight
            RoundPicture {
                anchors { horizontalCenter: parent.horizontalCenter; bottom: nick.top; bottomMargin: Theme.smallGap }
                size: 168 * Design.u
                address: cell.model.HeaderThumImg || cell.model.HeaderImg
            }
            Label {
                id: nick
                anchors { left: parent.left; right: parent.right; bottom: parent.bottom; leftMargin: 8 * Design.u; rightMargin: 8 * Design.u }
                horizontalAlignment: Text.AlignHCenter
                text: cell.model.NickName
                font.pixelSize: Theme.small
            }
        }
    }
}
