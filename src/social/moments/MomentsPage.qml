import QtQuick
import Engine
import Social

// The user's cover with avatar and name, and the way to a new moment.
Page {
    id: page

    MomentCirl { id: script }

    PageHeader {
        id: header
        title: "我的动态"
        onBack: page.close()
        IconButton { icon: "camera"; hint: "新动态"; onClicked: script.Recording() }
    }
    Picture {
        id: cover
        anchors { top: header.bottom; left: parent.left; right: parent.right }
        height: Math.round(Math.min(width * 0.6, 760 * Design.u))
        address: script.cover
        PressArea { anchors.fill: parent; onClicked: script.OnLiveMessCoveringClick() }
        PushButton {
            anchors { left: parent.left; bottom: parent.bottom; leftMargin: Theme.pagePadding; bottomMargin: Theme.gap }
            kind: "plain"
            small: true
            icon: "image"
            text: "更换封面"
            onClicked: script.OnLiveMessCoveringClick()
        }
    }
    Rectangle {
        id: head
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: cover.bottom }
        width: Math.round(240 * Design.u)
        height: width
        radius: width / 2
        color: Theme.paper
        RoundPicture { anchors.centerIn: parent; size: head.width - Theme.smallGap; address: script.head }
    }
    Label {
        anchors { left: parent.left; right: head.left; top: cover.bottom; margins: Theme.gap; leftMargin: Theme.pagePadding }
        horizontalAlignment: Text.AlignRight
        text: script.nickname
        strong: true
    }
    StateView {
        anchors { fill: undefined; top: head.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        state: "empty"
        emptyIcon: "images"
        emptyText: "还没有动态"
    }
    ChoiceSheet {
        id: ways
        choices: ["录制作品", "从我的创作中选择"]
        onChosen: index => index === 0 ? script.RecordPage() : script.SelectOpus()
        onIsOpenChanged: if (!isOpen) script.Refuse()
        Connections {
            target: script
            function onAskingChanged() { ways.isOpen = script.asking }
        }
    }
}
