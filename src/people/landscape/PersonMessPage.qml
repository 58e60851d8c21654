import QtQuick
import Engine
import Account
import People
import Shell

// The avatar, and the form for a new nickname and password.
Column {
    id: root

    function save() { script.sava(nick.text, oldPass.text, newPass.text) }

    spacing: Theme.gap

    Item {
        width: parent.width
        height: avatar.height + Theme.smallGap

        SetPersonChild {
            id: script
            onNickDone: nick.text = ""
            onPasswordsDone: oldPass.text = newPass.text = ""
        }
        WaitBox { isOpen: script.saving; text: "正在保存…" }
        SavedSuccessfully { script: script }

        RoundPicture {
            id: avatar
            objectName: "avatar"
            size: 240 * Design.u
            address: CurrentUser.head
            PressArea { anchors.fill: parent; radius: width / 2; onClicked: script.OnHeadImageClick() }
        }
        Column {
            anchors { left: avatar.right; right: change.left; margins: Theme.gap; verticalCenter: avatar.verticalCenter }
            Label { width: parent.width; text: CurrentUser.name; font.pixelSize: Theme.heading; strong: true }
            Label { width: parent.width; text: CurrentUser.telephone; color: Theme.inkSoft; font.pixelSize: Theme.small }
        }
        PushButton {
            id: change
            anchors { right: parent.right; verticalCenter: avatar.verticalCenter }
            small: true
            kind: "plain"
            text: "更换头像"
            onClicked: script.OnHeadImageClick()
        }
    }
    InputField { id: nick; width: parent.width; label: "昵称"; placeholder: "请输入新昵称"; onSubmitted: root.save() }
    InputField { id: oldPass; width: parent.width; label: "旧密码"; kind: "password"; placeholder: "请输入旧密码"; next: newPass }
    InputField { id: newPass; width: parent.width; label: "新密码"; kind: "password"; placeholder: "字母、数字或下划线"; onSubmitted: root.save() }
    TickBox {
        text: "显示密码"
        checked: oldPass.uncovered && newPass.uncovered
        onToggled: checked => {
            oldPass.uncovered = newPass.uncovered = checked
            newPass.forceActiveFocus()
        }
    }
    PushButton { width: parent.width; text: "保存"; onClicked: root.save() }
}
