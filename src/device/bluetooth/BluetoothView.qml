import QtQuick
import Engine
import Device

// The second view of the connection panel: the way to the Bluetooth tools.
Rectangle {
    id: root
    required property BleManger panel

    color: Theme.paper
    MouseArea { anchors.fill: parent } // nothing reaches the first view

    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        y: Theme.bigGap
        width: Math.min(Theme.column, parent.width - 2 * Theme.pagePadding)
        spacing: Theme.gap
        CentredText { text: "这里是技术人员用的工具，连接钢琴用不到"; bottomPadding: Theme.gap }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.round(202 * Design.u)
            height: width
            radius: width / 2
            color: root.panel.bleIsOff ? Theme.paperDeep : Theme.accentSoft
            Icon {
                anchors.centerIn: parent
                name: root.panel.bleIsOff ? "bluetooth-off" : "bluetooth"
                size: parent.width / 2
                color: root.panel.bleIsOff ? Theme.inkOff : Theme.accent
            }
        }
        Label {
            width: parent.width
            topPadding: Theme.gap
            horizontalAlignment: Text.AlignHCenter
            text: root.panel.bleNameShow
            font.pixelSize: Theme.heading
            strong: true
        }
        Label {
            width: parent.width
            bottomPadding: Theme.gap
            horizontalAlignment: Text.AlignHCenter
            text: root.panel.bleAddressShow
            color: Theme.inkSoft
        }
        Card {
            width: parent.width
            padding: 0
            ListRow {
                width: parent.width
                inset: Theme.gap
                title: "蓝牙"
                line: false
                busy: true // only the switch is pressed
                activeFocusOnTab: false
                Toggle {
                    objectName: "BleSwitch"
                    checked: !root.panel.bleIsOff
                    enabled: checked
                    onToggled: root.panel.BleSwitchClick()
                }
            }
        }
        PushButton { width: parent.width; icon: "refresh-cw"; text: "刷新"; onClicked: root.panel.OnShuaXin() }
    }
}
