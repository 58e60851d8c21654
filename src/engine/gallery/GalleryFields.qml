import QtQuick
import Engine

// Fields to type in.
GallerySection {
    id: root
    title: "输入"
    Column {
        width: parent.width
        spacing: Theme.gap
        InputField { width: parent.width; label: "手机号"; placeholder: "请输入手机号"; kind: "telephone"; icon: "smartphone"; next: code }
        InputField {
            id: code
            width: parent.width
            label: "验证码"
            placeholder: "六位数字"
            kind: "code"
            next: password
            PushButton { small: true; kind: "quiet"; text: "获取验证码"; onClicked: root.notice.show("已发送") }
        }
        InputField { id: password; width: parent.width; label: "密码"; text: "secret88"; kind: "password"; next: wrong }
        InputField { id: wrong; width: parent.width; label: "昵称"; text: "小明"; error: "这个昵称已经有人用了"; onSubmitted: root.notice.show("已提交") }
        InputField { width: parent.width; text: "不能修改"; enabled: false }
        InputArea { width: parent.width; label: "说说你的练习"; placeholder: "今天弹得怎么样？"; lines: 3; maximumLength: 200 }
        TickBox { text: "我已阅读并同意"; PushButton { small: true; kind: "quiet"; text: "服务条款" } }
    }
}
