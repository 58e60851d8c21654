pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account
import Practice

// Who is practising, for how long, and with `showsScores` how well.
PressArea {
    id: root
    required property MemberScript member
    property bool showsScores: true
    property bool showsName: true

    objectName: "memberTile"
    implicitWidth: Math.max(Theme.touch, row.width + 2 * Theme.smallGap)
    implicitHeight: Theme.touch
    radius: Theme.radius

    Row {
        id: row
        anchors.centerIn: parent
        spacing: Theme.smallGap

        RoundPicture {
            anchors.verticalCenter: parent.verticalCenter
            size: 92 * Design.u
            address: CurrentUser.head
        }
        Column {
            visible: root.showsName
            width: 190 * Design.u
            Label { width: parent.width; text: CurrentUser.name; font.pixelSize: Theme.small; bottomPadding: 0 }
            Label { text: root.member.playTime; font.pixelSize: Theme.tiny; color: Theme.inkSoft }
        }
        Repeater {
            model: root.showsScores ? ["综合", "节奏", "力度", "时值"] : []
            Column {
                id: score
                required property int index
                required property string modelData
                width: 84 * Design.u
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: root.member.achievements[score.index]
                    font.pixelSize: Theme.small
                    bottomPadding: 0
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: score.modelData
                    font.pixelSize: Theme.tiny
                    color: Theme.inkSoft
                }
            }
        }
    }
}
