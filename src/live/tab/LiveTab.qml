import QtQuick
import Engine
import Device
import Shell
import Live

// The live tab: the classes that are on, or a word on practice rooms.
Page {
    id: page
    readonly property bool showsRooms: script.panel === LiveMessPage.LiveRooms

    LiveMessPage { id: script }

    PageTitle { id: title; text: "直播" }
    SegmentBar {
        id: panels
        anchors { right: piano.left; rightMargin: Theme.gap; verticalCenter: title.verticalCenter }
        width: Math.round(560 * Design.u)
        choices: ["直播间", "练习房"]
        currentIndex: page.showsRooms ? 0 : 1
        onChosen: index => index === 0 ? script.OnAllLiveClick() : script.OnPricticeClick()
    }
    PianoButton {
        id: piano
        anchors { right: parent.right; rightMargin: Theme.pagePadding; verticalCenter: title.verticalCenter }
    }
    Item {
        anchors { left: parent.left; right: parent.right; top: panels.bottom; topMargin: Theme.gap; bottom: parent.bottom }

        PullLives {
            objectName: "liveRooms"
            visible: page.showsRooms
            source: script.rooms
        }
        StateView {
            visible: !page.showsRooms
            state: "empty"
            emptyIcon: "door-open"
            emptyText: "练习房从群聊进入\n请在“消息”里打开老师的群聊"
        }
    }
}
