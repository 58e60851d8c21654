import QtQuick
import Engine

// Asks or tells, and stays until it is answered. With `refuse` empty there is one button, and the back key does the same.
// `PromptBox { id: ask; text: "确定删除?"; accept: "删除"; refuse: "取消"; onAccepted: script.remove() }`, then ask.open().
// It closes by itself on an answer; `stays: true` leaves that to close(). `isOpen` may be bound instead.
// Children stand between text and buttons.
Modal {
    id: root
    property string title
    property string text
    property string accept: "确定"
    property string refuse
    property string kind: "accent" // of the accepting button: "danger" for what can't be undone, "plain" beside a better answer among the children, which takes `focus`
    property bool tells: refuse === "" // false for one that asks with its children: the back key is no answer then
    property bool stays: false
    property bool busy: false // its work is under way: no answer now
    property bool ready: true // false while a choice among its children is missing: it can't be accepted yet
    default property alias content: more.data
    signal accepted()
    signal refused()

    function open() { isOpen = true }
    function close() { isOpen = false }
    function answer(yes) {
        if (!stays)
            Widgets.assign(root, "isOpen", false)
        if (yes)
            accepted()
        else
            refused()
    }
    onDismissed: if (!busy && (tells || refuse !== "")) answer(tells)
    onVisibleChanged: if (visible) rise.restart()

    Rectangle {
        id: panel
        anchors.centerIn: parent
        width: Math.min(parent.width - 2 * Theme.pagePadding, 960 * Theme.handUnit)
        height: column.height + 2 * Theme.pagePadding
        radius: 1.5 * Theme.radius
        color: Theme.card
        transform: Translate { // above the soft keyboard, as far as there is room
            y: -Math.min(SoftKeyboard.overlap(root, panel.y + panel.height + Theme.gap), Math.max(0, panel.y - Theme.gap))
            Behavior on y { NumberAnimation { duration: Theme.slide; easing.type: Easing.OutCubic } }
        }

        MouseArea { anchors.fill: parent } // a tap between the buttons is not one beside the box
        NumberAnimation on anchors.verticalCenterOffset {
            id: rise
            running: false
            from: Theme.gap
            to: 0
            duration: Theme.slide
            easing.type: Easing.OutCubic
        }
        Column {
            id: column
            x: Theme.pagePadding
            y: Theme.pagePadding
            width: parent.width - 2 * x
            spacing: Theme.gap
            Label {
                visible: text !== ""
                width: parent.width
                text: root.title
                font.pixelSize: Theme.heading
                strong: true
                horizontalAlignment: Text.AlignHCenter
            }
            CentredText {
                visible: text !== ""
                text: root.text
                color: root.title === "" ? Theme.ink : Theme.inkSoft
                maximumLineCount: Math.max(2, Math.floor((root.height - 680 * Design.u) / (1.45 * Theme.body)))
            }
            Column {
                id: more
                visible: children.length > 0
                width: parent.width
            }
            Item { width: 1; height: 1 }
            Row {
                width: parent.width
                spacing: Theme.gap
                readonly property real share: root.refuse === "" ? width : (width - spacing) / 2
                PushButton {
                    id: no
                    visible: root.refuse !== ""
                    width: parent.share
                    focus: root.kind === "danger" && visible
                    kind: "plain"
                    KeyNavigation.tab: yes
                    enabled: !root.busy
                    text: root.refuse
                    onClicked: root.answer(false)
                }
                PushButton {
                    id: yes
                    width: parent.share
                    focus: root.kind === "accent" || root.refuse === ""
                    KeyNavigation.tab: no.visible ? no : yes
                    kind: root.kind
                    busy: root.busy
                    enabled: root.ready
                    text: root.accept
                    onClicked: root.answer(true)
                }
            }
        }
    }
}
