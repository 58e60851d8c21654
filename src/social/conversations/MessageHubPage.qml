import QtQuick
import Engine
import Social

Page {
    id: page

    MessData { id: script }
    PageHeader {
        id: header
        title: "作业与动态"
        onBack: page.close()
        IconButton { icon: "house"; hint: "回到首页"; onClicked: script.OnReturnsClick() }
    }
    Card {
        anchors { top: header.bottom; topMargin: Theme.smallGap; horizontalCenter: parent.horizontalCenter }
        width: parent.width - 2 * Theme.pagePadding
        padding: 0
        Column {
            width: parent.width
            ListRow {
                width: parent.width
                inset: Theme.gap
                icon: "notebook-pen"
                title: "作业与练习"
                note: "老师布置的作业和批改"
                chevron: true
                onClicked: script.OnWorkClick()
            }
            ListRow {
                width: parent.width
                inset: Theme.gap
                icon: "images"
                title: "我的动态"
                note: "我的封面和创作"
                chevron: true
                line: false
                onClicked: script.OnMyClick()
            }
        }
    }
}
