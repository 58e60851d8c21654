import QtQuick
import Engine
import Live

// A class that is on: its cover, title, anchor and likes. A tap joins it; the head opens the anchor's page.
Item {
    id: root
    property alias record: script.record

    LiveRank { id: script }
    LiveUser { id: anchor; userId: script.anchorId }

    PressArea {
        id: enter
        objectName: "liveCard"
        anchors.fill: parent
        tint: "transparent"
        radius: Theme.radius
        subject: script.anchorId
        onClicked: script.OnLiveClick()
    }
    LiveCover {
        id: cover
        width: root.width
        height: Math.round(width * 3 / 4)
        address: script.cover
        anchorId: script.anchorId

        Rectangle {
            anchors.fill: parent
            radius: cover.radius
            color: enter.pressed ? Theme.tint : "transparent"
            border { width: Theme.hairline; color: Theme.line }
        }
        LiveTag {
            anchors { left: parent.left; top: parent.top; margins: Math.round(22 * Design.u) }
            icon: "radio"
            text: "直播中"
            color: Theme.accent
        }
        LiveTag {
            objectName: "cardLikes"
            anchors { right: parent.right; top: parent.top; margins: Math.round(22 * Design.u) }
            icon: "heart"
            iconColor: script.liked ? Stage.heart : Stage.ink
            text: script.likes
        }
    }
    Label {
        id: title
        y: cover.height + Math.round(24 * Design.u)
        width: root.width
        text: script.title || script.topic || "钢琴直播课"
        font.pixelSize: 44 * Theme.handUnit
        strong: true
    }
    RoundPicture {
        id: head
        y: title.y + title.height + Math.round(14 * Design.u)
        size: Math.round(76 * Theme.handUnit)
        address: anchor.avatar
        PressArea {
            objectName: "anchorHead"
            anchors.fill: parent
            radius: width / 2
            reach: (Theme.touch - width) / 2
            subject: script.anchorId
            onClicked: script.OnUserPageClick()
        }
    }
    Label {
        anchors { left: head.right; leftMargin: Theme.smallGap; right: parent.right; verticalCenter: head.verticalCenter }
        text: anchor.nickname + "直播间"
        font.pixelSize: Theme.small
        color: Theme.inkFaint
    }
}
