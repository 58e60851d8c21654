pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell
import Device

// The main scene: the tab bar, the place of the big pages above it, and what floats over all pages.
Scene {
    id: scene

    tabArea: big

    MusicSelect { id: home }
    HomeServices {}

    Item {
        id: big
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: tabs.top }
        visible: !scene.covered
        clip: true
    }

    PianoButton {
        objectName: "pianoButton"
        id: pianoButton
        visible: Pages.top !== null && Pages.top.pianoButton && !EditorPages.buttonParked
        x: parent.width - width - Theme.pagePadding
        y: tabs.y - height - Theme.bigGap
        z: Stacking.FloatingLevel
        look: EditorPages.buttonLook
        onClicked: {
            Pages.open("ble")
            guide.used()
        }
    }

    BottomTabs {
        id: tabs
        readonly property var doors: [{tab: 0, open: () => home.MusicPage()}, {tab: 1, open: () => home.SquarePage()},
                                      {tab: 2, open: () => home.ZhiboPage()}, {tab: 3, open: () => home.MessagePage()},
                                      {tab: 7, open: () => home.SetClick()}]
        anchors.bottom: parent.bottom
        visible: !scene.covered
        tabs: [{icon: "library", label: "曲库"}, {icon: "house", label: "首页"}, {icon: "radio", label: "直播"},
               {icon: "message-circle", label: "消息"}, {icon: "user-round", label: "我的"}]
        currentIndex: doors.findIndex(door => door.tab === home.tab)
        onChosen: index => {
            doors[index].open()
            guide.used()
        }
    }

    Item { // where the tabs are, for the guide
        id: places
        anchors.fill: tabs
        anchors.leftMargin: tabs.edge
        anchors.rightMargin: tabs.edge
        component Place: Item {
            required property int index
            readonly property real share: places.width / 5
            x: (index + 0.5) * share - width / 2
            width: Math.min(share, 240 * Design.u)
            height: places.height
        }
        Place { id: libraryTab; index: 0 }
        Place { id: firstTab; index: 1 }
        Place { id: liveTab; index: 2 }
        Place { id: messageTab; index: 3 }
        Place { id: meTab; index: 4 }
    }
    GuideOverlay {
        id: guide
        visible: home.Guid && !Pages.shown.includes("ble")
        onFinished: home.Guid = false
        steps: [
            {step: 0, target: pianoButton, title: "先连上钢琴", text: "点这里，找到身边的智能钢琴。"},
            {step: 1, target: libraryTab, title: "曲库", text: "曲谱和教材会放在这里。"},
            {step: 2, target: firstTab, title: "首页", text: "大家的作品会出现在这里。"},
            {step: 3, target: liveTab, title: "直播", text: "直播课会在这里开始。"},
            {step: 4, target: messageTab, title: "消息", text: "老师和同学的消息会到这里。"},
            {step: 5, target: meTab, title: "我的", text: "你的账号和设置在这里。"}
        ]
    }
}
