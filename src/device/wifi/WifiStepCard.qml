import QtQuick
import Engine

// One step of the Wi-Fi set-up: what to do, the network that was read, and the step's own controls as children.
Rectangle {
    id: root
    property int number
    property string heading
    property string note
    property string ssid
    property string bssid
    property string trouble
    property bool reading: false
    property bool canRead: true
    default property alias controls: column.data
    signal read()

    width: parent.width
    height: column.height + 2 * column.y
    radius: Theme.radius
    color: Theme.card
    border.color: Theme.line
    border.width: Theme.hairline

    Column {
        id: column
        x: Math.round(48 * Design.u)
        y: x
        width: parent.width - 2 * x
        spacing: Theme.gap
        Row {
            spacing: 1.5 * Theme.smallGap
            Rectangle {
                width: Math.round(84 * Design.u)
                height: width
                radius: width / 2
                color: Theme.accentSoft
                Label { anchors.centerIn: parent; text: root.number; color: Theme.accent; strong: true }
            }
            Label { anchors.verticalCenter: parent.verticalCenter; text: root.heading; strong: true }
        }
        Label { width: parent.width; text: root.note; color: Theme.inkSoft; font.pixelSize: Theme.small; wrapMode: Text.Wrap }
        Rectangle {
            width: parent.width
            height: Math.round(180 * Design.u)
            radius: Theme.radius
            color: Theme.paperDeep
            Icon {
                id: sign
                x: Theme.gap
                anchors.verticalCenter: parent.verticalCenter
                name: root.ssid !== "" || root.reading ? "wifi" : "wifi-off"
                color: Theme.inkSoft
            }
            Column {
                anchors { left: sign.right; right: again.left; leftMargin: Theme.gap; verticalCenter: parent.verticalCenter }
                Label {
                    width: parent.width
                    text: root.ssid !== "" ? root.ssid : root.reading ? "正在获取…" : "没有 Wi-Fi"
                    color: root.ssid !== "" ? Theme.ink : Theme.inkSoft
                }
                Label { visible: text !== ""; width: parent.width; text: root.bssid; color: Theme.inkSoft; font.pixelSize: Theme.tiny }
            }
            PushButton {
                id: again
                anchors { right: parent.right; rightMargin: Theme.smallGap; verticalCenter: parent.verticalCenter }
                visible: root.canRead
                kind: "quiet"
                small: true
                icon: "refresh-cw"
                text: "重新获取"
                busy: root.reading
                onClicked: root.read()
            }
        }
        Label {
            visible: text !== ""
            width: parent.width
            text: root.trouble
            color: Theme.bad
            font.pixelSize: Theme.small
            wrapMode: Text.Wrap
        }
    }
}
