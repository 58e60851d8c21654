import QtQuick
import Engine

// What the app is, and the ways to its terms and to us.
Page {
    id: page

    Column {
        anchors { top: header.bottom; topMargin: 2 * Theme.bigGap; horizontalCenter: parent.horizontalCenter }
        width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
        spacing: Theme.gap

        Picture {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.round(260 * Design.u)
            height: width
            radius: 1.75 * Theme.radius
            address: "qrc:/assets/icon.png"
        }
        Column {
            width: parent.width
            bottomPadding: Theme.bigGap
            Label { anchors.horizontalCenter: parent.horizontalCenter; text: "琴房"; font.pixelSize: Theme.title; strong: true }
            Label { anchors.horizontalCenter: parent.horizontalCenter; text: "每天弹一会儿，慢慢来。"; color: Theme.inkSoft }
        }
        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                ListRow { width: parent.width; inset: Theme.gap; icon: "file-text"; title: "用户协议"; chevron: true; onClicked: Pages.open("UserAgreement") }
                ListRow { width: parent.width; inset: Theme.gap; icon: "shield-check"; title: "隐私政策"; chevron: true; onClicked: Pages.open("PrivacyPolicy") }
                ListRow { width: parent.width; inset: Theme.gap; icon: "mail"; title: "联系我们"; chevron: true; line: false; onClicked: Pages.open("contactUs") }
            }
        }
    }
    PageHeader { id: header; title: "关于琴房"; onBack: page.close() }
}
