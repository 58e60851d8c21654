import QtQuick
import Engine
import People

// The form that adds an account.
Sheet {
    id: root
    required property UserSwitching script
    readonly property bool wanted: script.AddAccount

    function start(number: string) {
        telephone.text = number
        password.text = ""
        password.uncovered = false
    }
    function submit() { script.Onlogin(telephone.text, password.text) }

    onWantedChanged: wanted ? open() : close()
    onOpened: (telephone.text === "" ? telephone : password).focus = true // begin() would take the keyboard from a prompt
    onClosed: {
        password.text = ""
        focus = false // or what is typed later would still go to the hidden form
    }

    BackHandler { onBack: root.script.OnCloesAdd() }
    KeyboardRoom {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        clip: true
        form: fields
        Column {
            id: fields
            y: Theme.bigGap
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
            spacing: Theme.gap
            InputField { id: telephone; width: parent.width; kind: "telephone"; icon: "smartphone"; placeholder: "请输入手机号"; next: password }
            InputField { id: password; width: parent.width; kind: "password"; icon: "lock"; placeholder: "请输入密码"; onSubmitted: root.submit() }
            Label {
                width: parent.width
                bottomPadding: Theme.gap
                text: "密码会加密保存在本机，点一下就能切换。退出登录后会清除。"
                color: Theme.inkSoft
                font.pixelSize: Theme.small
                wrapMode: Text.Wrap
            }
            PushButton { width: parent.width; text: "登录并添加"; onClicked: root.submit() }
        }
    }
    PageHeader { id: header; title: "添加账号"; onBack: root.script.OnCloesAdd() }
}
