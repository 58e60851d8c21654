import QtQuick
import Engine
import Account
import Library
import People

// The ways that lead from the Me page.
Column {
    id: root
    required property SetAlls script
    property bool landscape: false
    signal recordClicked()
    signal certificationClicked()

    component Way: ListRow {
        width: parent.width
        inset: Theme.gap
        chevron: true
    }

    spacing: Theme.gap

    Row {
        id: centres
        readonly property real share: Math.floor((root.width - spacing) / 2)
        spacing: Theme.gap
        LibraryEntry {
            width: centres.share
            title: "录制作品"
            note: "录下你的演奏"
            icon: "clapperboard"
            dark: true
            onClicked: root.recordClicked()
        }
        LibraryEntry {
            objectName: "personCentre"
            width: centres.share
            title: "作业与练习"
            note: "交作业，看成绩"
            icon: "notebook-pen"
            onClicked: root.script.PersonScene()
        }
    }
    Card {
        width: parent.width
        padding: 0
        Column {
            width: parent.width
            Way { icon: "disc-3"; title: "我的创作"; onClicked: root.script.CreateCentronClick() }
            Way {
                icon: "images"
                title: "我的相册"
                detail: strip.visible ? CurrentUser.album.length + " 张" : ""
                line: false
                onClicked: root.script.openAlbum()
            }
            AlbumStrip { id: strip; width: parent.width; onClicked: root.script.openAlbum() }
        }
    }
    Card {
        width: parent.width
        padding: 0
        Column {
            width: parent.width
            Way { visible: !CurrentUser.teacher; icon: "award"; title: "教师认证"; onClicked: root.certificationClicked() }
            Way {
                visible: CurrentUser.teacher
                icon: "graduation-cap"
                title: "教师入口"
                onClicked: root.script.openTeacherEntrance()
                Badge { objectName: "uncorrectedBadge"; count: CurrentUser.uncorrected }
            }
            Way { icon: "users-round"; title: "切换账号"; onClicked: root.script.openAccounts() }
            Way { visible: root.landscape; icon: "monitor-cog"; title: "横屏设置"; onClicked: root.script.openLandscapeSettings() }
            Way { icon: "info"; title: "关于琴房"; line: false; onClicked: root.script.openInformation() }
        }
    }
}
