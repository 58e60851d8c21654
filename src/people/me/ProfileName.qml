import QtQuick
import Engine
import People

// The nickname of a profile, and a teacher's badge behind it. Give it a width.
Row {
    id: root
    property string name
    property bool teacher: false

    spacing: Theme.smallGap

    Label {
        width: Math.min(implicitWidth, root.width - (badge.visible ? badge.width + root.spacing : 0))
        text: root.name || "未填写昵称"
        font.pixelSize: Theme.title
        strong: true
        maximumLineCount: 1
    }
    ProfileFact {
        id: badge
        anchors.verticalCenter: parent.verticalCenter
        icon: "badge-check"
        text: root.teacher ? "认证教师" : ""
        color: Theme.accentSoft
        ink: Theme.accent
    }
}
