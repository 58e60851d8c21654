import QtQuick
import Engine
import Social

Page {
    id: page
    property string userId
    property string nickname
    property string face

    AddFriendInput { id: script; onFinished: page.close() }
    KeyboardRoom {
        anchors { fill: parent; topMargin: header.height }
        clip: true
        form: fields
        Column {
            id: fields
            x: Theme.pagePadding
            y: Theme.gap
            width: parent.width - 2 * x
            spacing: Theme.gap

            ListRow {
                width: parent.width
                enabled: false
                color: Theme.ink
                inset: 0
                line: false
                person: true
                picture: page.face
                title: page.nickname
                note: "ID " + page.userId
            }
            InputArea { id: wording; width: parent.width; label: "自我介绍"; placeholder: "告诉对方你是谁"; lines: 3; maximumLength: 150 }
            InputField {
                id: remark
                width: parent.width
                label: "备注"
                placeholder: "给对方起个好记的名字"
                maximumLength: 16
                InputCount { input: remark; rightPadding: 24 * Design.u }
            }
            Item { width: 1; height: 1 }
            PushButton {
                width: parent.width
                text: "发送申请"
                busy: script.busy
                onClicked: script.btnAddFriendSrue(page.userId, wording.text, remark.text)
            }
        }
    }
    PageHeader { id: header; title: "好友申请"; onBack: page.close() }
}
