pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device

// The pianos around: find, connect, name.
Page {
    id: root
    readonly property bool wide: width > height
    readonly property bool connected: QKPianoList.connected

    BleManger { id: script }

    PageHeader {
        id: header
        title: "连接钢琴"
        onBack: root.close()
        PushButton {
            anchors.verticalCenter: parent.verticalCenter
            kind: "quiet"
            small: true
            icon: "arrow-left-right"
            text: script.iswifi ? "Wifi" : "Socket"
            onClicked: script.OnSocket()
        }
        IconButton { icon: "circle-question-mark"; hint: "帮助"; onClicked: script.OnOpenHelp() }
    }

    // How the link is, at a glance. Always of one height: the rows below must not jump under the finger.
    Column {
        id: link
        x: !root.wide ? list.x : alone ? (parent.width - width) / 2 : Theme.pagePadding
        y: header.height + (root.wide ? (parent.height - header.height - height) / 2 : Theme.gap)
        width: root.wide ? list.x - 2 * Theme.pagePadding : list.width
        spacing: 1.5 * Theme.smallGap
        readonly property bool alone: QKPianoList.count === 0 && !script.searchedLong
        Behavior on x { enabled: root.wide; NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
        SearchRings {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.round((root.wide ? 640 : 420) * Design.u)
            found: root.connected
            searching: QKPianoList.count === 0 || QKPianoList.connecting
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: root.connected ? "已连接 " + QKPianoList.connectedName
                : QKPianoList.connecting ? "正在连接…" : QKPianoList.count ? "选一台钢琴" : "正在寻找钢琴…"
            font.pixelSize: Theme.heading
            strong: true
        }
        Item {
            width: parent.width
            height: Theme.touch
            PushButton {
                anchors.centerIn: parent
                visible: root.connected
                kind: "plain"
                icon: "unlink"
                text: "断开连接"
                onClicked: script.OnBreakLink()
            }
            Label {
                visible: !root.connected
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: QKPianoList.connecting ? "只要几秒钟" : "开着的钢琴会自己出现在这里"
                color: Theme.inkSoft
            }
        }
    }

    ListView {
        id: list
        readonly property real edge: root.wide ? header.height : link.y + link.height
        x: root.wide ? parent.width - width - Theme.pagePadding : (parent.width - width) / 2
        y: edge
        width: root.wide ? parent.width / 2 : Math.min(Theme.column, parent.width - 2 * Theme.pagePadding)
        height: parent.height - edge
        topMargin: root.wide ? link.y - edge : 1.5 * Theme.gap // its top is that of the rings
        bottomMargin: Theme.bigGap
        spacing: Theme.gap
        clip: true
        model: QKPianoList
        delegate: PianoRow {
            width: list.width
            onRenaming: naming.ask(piano, nickname)
        }
    }
    ConnectionTips {
        x: list.x
        y: list.y + list.topMargin
        width: list.width
        visible: QKPianoList.count === 0 && script.searchedLong
    }
    StateView {
        anchors.topMargin: header.height
        state: script.deaf && !root.connected ? "failed" : "ready"
        color: Theme.paper
        failedIcon: "wifi-off"
        failedText: "现在无法寻找钢琴，请稍后再试"
        onRetry: script.search()
    }

    BluetoothView {
        anchors { fill: parent; topMargin: header.height }
        visible: !script.iswifi
        panel: script
    }

    ConnectionHelp {
        id: help
        readonly property bool wanted: script.help
        onWantedChanged: wanted ? open() : close()
        onBack: script.OnCloesHelp()
    }

    PromptBox {
        id: naming
        title: "给钢琴起个名字"
        accept: "完成"
        function ask(piano, nickname) {
            named.localQKPiano = piano
            field.text = nickname
            open()
            field.begin()
        }
        SoketeClick { id: named }
        InputField {
            id: field
            width: parent.width
            placeholder: "比如：客厅的钢琴"
            onEdited: named.OnInputValueChangedzhuche(text)
            onSubmitted: naming.close()
        }
    }
}
