import QtQuick
import Engine
import Workshop

// Datagrams and pings, to an address that is typed.
Page {
    id: page

    NetController { id: script }

    PageHeader { id: header; title: "网络测试"; onBack: page.close() }
    Column {
        anchors { top: header.bottom; topMargin: Theme.bigGap; horizontalCenter: parent.horizontalCenter }
        width: parent.width - 2 * Theme.pagePadding
        spacing: Theme.gap

        InputField { id: address; width: parent.width; label: "地址"; placeholder: "IP 地址"; text: "127.0.0.1" }
        Row {
            width: parent.width
            spacing: Theme.gap
            PushButton { id: ping; text: "测延迟"; enabled: address.text !== "" && script.ping !== "…"; onClicked: script.measure(address.text) }
            Label { height: ping.height; verticalAlignment: Text.AlignVCenter; text: script.ping }
        }
        InputField { id: message; width: parent.width; label: "内容"; placeholder: "要发送的文字" }
        PushButton { text: "发送"; enabled: address.text !== ""; onClicked: script.send(address.text, message.text) }
        DatagramCard {
            width: parent.width
            listening: script.udp.listening
            hex: script.udp.receiveData
            words: script.udp.sendData
            onListen: script.udp.ThreadRecvive()
        }
    }
}
