import QtQuick
import Engine
import Device

// How a tool's Bluetooth link stands, for its header. One that doesn't come back by itself gets a button.
Row {
    id: root
    required property BleLink link
    property bool reconnects: false
    readonly property bool up: link.state === BleLink.Receiving
    readonly property bool down: link.state === BleLink.Idle
    readonly property color ink: up ? Theme.good : down ? Theme.bad : Theme.warn

    height: Theme.touch
    spacing: Theme.smallGap
    rightPadding: Theme.gap

    Icon {
        anchors.verticalCenter: parent.verticalCenter
        name: root.up ? "bluetooth-connected" : root.down ? "bluetooth-off" : "bluetooth-searching"
        size: 56 * Design.u
        color: root.ink
    }
    Label {
        anchors.verticalCenter: parent.verticalCenter
        text: root.up ? "蓝牙已连接" : !root.down ? "正在连接蓝牙…" : root.reconnects ? "蓝牙未连接，正在重试" : "蓝牙未连接"
        font.pixelSize: Theme.small
        color: root.ink
    }
    PushButton {
        anchors.verticalCenter: parent.verticalCenter
        visible: root.down && !root.reconnects
        small: true
        kind: "plain"
        text: "重新连接"
        onClicked: root.link.OnConnect()
    }
}
