import QtQuick
import Account
import Engine
import Teaching

// A teacher's management area.
Page {
    id: root

    component Way: ListRow {
        width: parent.width
        inset: Theme.gap
        chevron: true
    }

    PersonalAuthentication { id: script }
    PageHeader { id: header; title: "教师入口"; onBack: script.OnCloes() }

    Column {
        x: Theme.pagePadding
        y: header.height + Theme.gap
        width: root.width - 2 * x
        spacing: Theme.gap

        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                Way {
                    icon: "inbox"
                    title: "订阅申请"
                    onClicked: script.SubscribeMess()
                    Badge { objectName: "waitingBadge"; count: script.waitingCount }
                }
                Way { icon: "users-round"; title: "学员管理"; detail: script.ViewSubscribeCount; onClicked: script.StudentManger() }
                Way {
                    icon: "clipboard-check"
                    title: "作业批改"
                    line: false
                    onClicked: Pages.open("TeachWork")
                    Badge { count: CurrentUser.uncorrected }
                }
            }
        }
        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                Way { icon: "sliders-horizontal"; title: "订阅设置"; onClicked: script.SubscribeManger() }
                Way { icon: "award"; title: "教师认证"; line: false; onClicked: script.AuthenticationManger() }
            }
        }
    }
}
