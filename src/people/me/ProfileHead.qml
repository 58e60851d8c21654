import QtQuick
import Engine
import Account
import People

// Who the user is: the avatar on the cover's lower edge, name, facts and counts. It begins at the top of the cover.
Item {
    id: root
    required property FollowCounts counts
    required property real coverHeight
    signal avatarClicked()
    signal editClicked()

    height: column.y + column.height

    ProfileAvatar { id: ring; coverHeight: root.coverHeight; address: CurrentUser.head; onClicked: root.avatarClicked() }
    PushButton {
        anchors.right: parent.right
        y: root.coverHeight + Theme.gap
        kind: "plain"
        small: true
        icon: "pencil-line"
        text: "编辑资料"
        onClicked: root.editClicked()
    }

    Column {
        id: column
        y: ring.y + ring.height + Theme.smallGap / 2
        width: parent.width
        spacing: Theme.smallGap

        Column {
            width: parent.width
            ProfileName { width: column.width; name: CurrentUser.name; teacher: CurrentUser.teacher }
            Row {
                spacing: Theme.gap
                Label { text: "ID " + CurrentUser.accountId; color: Theme.inkFaint; font.pixelSize: Theme.small }
                Label { text: CurrentUser.telephone; color: Theme.inkFaint; font.pixelSize: Theme.small }
            }
        }
        Label {
            width: parent.width
            text: CurrentUser.summary || "未填写"
            color: CurrentUser.summary !== "" ? Theme.ink : Theme.inkFaint
            wrapMode: Text.Wrap
            maximumLineCount: 3
        }
        Flow {
            width: parent.width
            spacing: Theme.smallGap
            ProfileFact { icon: "user-round"; text: CurrentUser.showsGender ? CurrentUser.gender : "" }
            ProfileFact { icon: "cake"; text: CurrentUser.birthday }
            ProfileFact { icon: "map-pin"; text: CurrentUser.place }
            ProfileFact { icon: "school"; text: CurrentUser.school }
        }
        CountsRow { counts: root.counts }
    }
}
