import QtQuick
import Engine
import Live

// The card of the member whose head was tapped. Its head opens the member's page.
BottomPanel {
    id: root
    required property MemberActions member
    required property LliveBroadcasting room

    title: member.isAnchor ? "主播" : "直播间成员"
    closeText: "关闭"
    onIsOpenChanged: isOpen ? information.Init(member.userId) : information.OnColoes()

    Item {
        width: parent.width
        height: Math.max(head.height, words.height) + 2 * Theme.gap

        Information { id: information }
        LiveUser { id: user; userId: root.member.userId }

        RoundPicture {
            id: head
            anchors.verticalCenter: parent.verticalCenter
            size: Math.round(220 * Design.u)
            address: user.avatar
        }
        Column {
            id: words
            anchors { left: head.right; right: chevron.left; leftMargin: Theme.gap; verticalCenter: parent.verticalCenter }
            spacing: Math.round(6 * Design.u)
            Label { width: parent.width; text: user.nickname || root.member.userId; font.pixelSize: Theme.heading; strong: true }
            Label { width: parent.width; text: information.countsLine; font.pixelSize: Theme.small; color: Theme.inkSoft }
            Label {
                width: parent.width
                visible: text !== ""
                text: user.summary
                wrapMode: Text.Wrap
                maximumLineCount: 2
                font.pixelSize: Theme.small
                color: Theme.inkFaint
            }
        }
        Icon { id: chevron; anchors { right: parent.right; verticalCenter: parent.verticalCenter } name: "chevron-right"; color: Theme.inkOff }
        PressArea {
            objectName: "personPage"
            anchors.fill: parent
            radius: Theme.radius
            onClicked: root.member.OnDatumHeadCLick()
        }
    }
    Row {
        id: buttons
        readonly property int count: 2 + (root.member.isAnchor || root.member.management.length > 0 ? 1 : 0)
        readonly property int share: (width - (count - 1) * spacing) / count
        width: parent.width
        visible: !root.member.isSelf
        topPadding: Theme.smallGap
        spacing: Math.round(24 * Design.u)

        PushButton {
            width: buttons.share
            visible: root.member.isAnchor
            kind: root.room.followed ? "plain" : "accent"
            text: root.room.followed ? "已关注" : "+关注"
            onClicked: root.room.OnRefuseAndSure()
        }
        PushButton {
            width: buttons.share
            kind: root.member.isAnchor ? "plain" : "accent"
            enabled: !root.member.isFriend
            busy: root.member.asking
            text: root.member.isFriend ? "已是好友" : "加好友"
            onClicked: root.member.AddFriend()
        }
        PushButton {
            width: buttons.share
            visible: root.member.management.length > 0
            kind: "plain"
            text: "管理"
            onClicked: menu.open()
            ChoiceSheet { id: menu; title: user.nickname; choices: root.member.management; onChosen: root.member.Management() }
        }
        PushButton { width: buttons.share; kind: "plain"; text: "举报"; onClicked: root.member.InformerUser() }
    }
}
