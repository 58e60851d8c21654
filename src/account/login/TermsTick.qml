import QtQuick
import Engine

// The tick for the service terms, with links to both pages.
TickBox {
    id: root
    signal agreement()
    signal privacy()

    text: "已阅读并同意"
    PushButton { small: true; kind: "quiet"; text: "用户协议"; onClicked: root.agreement() }
    PushButton { small: true; kind: "quiet"; text: "隐私政策"; onClicked: root.privacy() }
}
