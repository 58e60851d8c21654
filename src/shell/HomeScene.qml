import QtQuick
import Engine
import Shell
import Device
import Library

// The main scene: the home screen with its tabs, and what every page of it shares.
Scene {
    id: scene

    EditorPages { id: pages }
    MusicSelect {
        id: home
        onSubPageOpened: slide.restart()
    }

    // Stays until its page is hidden.
    component PageNotice: NoticeBar {
        property string page
        property string words
        property string icon
        readonly property string says: pages.shown.includes(page) ? words : ""
        duration: 0x7fffffff
        onSaysChanged: show(says, icon)
    }

    // The big pages, as large as the screen above the tabs
    Item {
        id: big
        anchors { left: parent.left; right: parent.right; top: parent.top; bottom: tabs.top }
        clip: true

        ComingPage {
            visible: home.bigPage === "Musics"
            title: "曲库"
            text: "在这里找到想弹的曲子和教材，\n收藏它们，随时练习。"
            lit: 2
            MusicDataLoads {}
        }
        FirstPage { visible: home.bigPage === "SquarePage"; screen: scene }
        ComingPage {
            visible: home.bigPage === "ZhiboPage"
            title: "直播"
            text: "在这里上直播课，\n老师弹的每个音都会传到你的钢琴上。"
            lit: 4
        }
        ComingPage {
            visible: home.bigPage === "MessPage"
            title: "消息"
            text: "在这里和老师、同学聊天，\n收作业和通知。"
            lit: 5
        }
        MePage { visible: home.bigPage === "Set"; home: home; screen: scene; onSay: text => notice.show(text) }

        // The sub-page over them
        Item {
            id: sub
            width: parent.width
            height: parent.height
            visible: home.subPage !== ""
            NumberAnimation on x { id: slide; running: false; from: big.width; to: 0; duration: Theme.slide; easing.type: Easing.OutCubic }
            ComingPage {
                readonly property var titles: ({yuepuChild: "全部曲谱", wodeyuequChild: "我的曲谱", sousuoChild: "搜索", PopMove: "分类曲谱",
                                                jiaochengChild: "教材", CreationCetren: "创作中心", PerSonCen: "个人中心"})
                title: titles[home.subPage] || ""
                text: "我们正在准备这里的内容。"
                canGoBack: true
                onBack: home.closeSubPage()
            }
        }
    }

    // The floating piano button with the panel that it opens. Parked above the screen, its scripts go on.
    Item {
        width: scene.width
        height: scene.height
        y: pages.shown.includes("Bluetooth") ? 0 : -2 * height
        z: panel.isOpen ? 150 : 50
        PianoLink {}
        PianoButton {
            id: pianoButton
            visible: parent.y === 0 // it blinks only where it is seen
            x: parent.width - width - Theme.pagePadding
            y: tabs.y - height - Theme.bigGap
            look: pages.buttonLook
            onClicked: {
                panel.open()
                guide.used()
            }
        }
        ConnectionPanel { id: panel; anchors.fill: parent }
    }

    BottomTabs {
        id: tabs
        readonly property var doors: [{tab: 0, open: () => home.MusicPage()}, {tab: 1, open: () => home.SquarePage()},
                                      {tab: 2, open: () => home.ZhiboPage()}, {tab: 3, open: () => home.MessagePage()},
                                      {tab: 7, open: () => home.SetClick()}]
        anchors.bottom: parent.bottom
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
        visible: home.Guid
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

    PromptBox {
        text: pages.prompt
        accept: "知道了"
        stays: true
        isOpen: pages.shown.includes("ProtmptPage")
        onAccepted: pages.HintHide2()
    }
    PromptBox {
        text: pages.landscapePrompt
        accept: "知道了"
        stays: true
        isOpen: pages.shown.includes("HorizontalScreenProtmptPage")
        onAccepted: pages.OnHorizontalScreenProtmptPageHide()
    }
    PageNotice { id: network; page: "IntentPrompt"; words: pages.notice; icon: "wifi-off" }
    PageNotice {
        page: "BlePromptBox"
        words: pages.pianoPrompt
        icon: "piano"
        y: network.y + (network.visible ? network.height + Theme.gap : 0)
    }
    NoticeBar { id: notice }
}
