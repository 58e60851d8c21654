import QtQuick
import Engine

// Every widget in every state on one page: the place to judge and keep the look.
Scene {
    id: scene
    readonly property int columns: Math.max(1, Math.floor((width - Theme.pagePadding) / (1100 * Design.u)))
    readonly property real columnWidth: (width - (columns + 1) * Theme.pagePadding) / columns
    readonly property var sections: [typePart, coloursPart, buttonsPart, fieldsPart, choicesPart, rowsPart, picturesPart, wheelsPart, statesPart, boxesPart, pullingPart]

    component Section: Column {
        id: section
        property string title
        property alias padding: card.padding
        default property alias content: card.content
        width: parent ? parent.width : 0
        spacing: Theme.smallGap
        Label {
            text: section.title
            color: Theme.inkSoft
            font.pixelSize: Theme.small
            leftPadding: Theme.gap
        }
        Card { id: card; width: parent.width }
    }

    PageHeader {
        id: header
        title: "样式"
        onBack: notice.show("返回")
        IconButton { icon: "bell"; badge: 8; onClicked: notice.show("没有新消息", "bell") }
    }
    Flickable {
        id: flick
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: tabs.top }
        contentHeight: page.height + 2 * Theme.bigGap
        clip: true
        Row {
            id: page
            x: Theme.pagePadding
            y: Theme.gap
            spacing: Theme.pagePadding
            Repeater {
                model: scene.columns
                Column {
                    id: column
                    required property int index
                    width: scene.columnWidth
                    spacing: Theme.bigGap
                    Repeater {
                        model: scene.sections.filter((s, i) => i % scene.columns === column.index)
                        Loader {
                            required property var modelData
                            width: column.width
                            sourceComponent: modelData
                        }
                    }
                }
            }
        }
    }
    BottomTabs {
        id: tabs
        anchors.bottom: parent.bottom
        tabs: [{icon: "house", label: "首页"}, {icon: "book-open", label: "课程"}, {icon: "piano", label: "练琴"},
               {icon: "message-circle", label: "消息", badge: 128}, {icon: "user-round", label: "我的"}]
    }

    Component {
        id: typePart
        Section {
            title: "文字"
            Column {
                width: parent.width
                spacing: Theme.smallGap
                Label { text: "琴声如诉"; font.pixelSize: Theme.title; strong: true }
                Label { text: "第一课 认识中央 C"; font.pixelSize: Theme.heading; strong: true }
                Label {
                    width: parent.width
                    wrapMode: Text.Wrap
                    text: "弹琴时手腕放松，手指自然弯曲，像轻轻握着一只小球。每天二十分钟，慢慢来。"
                }
                Label { text: "小字说明，用在列表和标签里 Allegro 120"; font.pixelSize: Theme.small; color: Theme.inkSoft }
                Label { text: "最小的字 2026-01-08 18:30"; font.pixelSize: Theme.tiny; color: Theme.inkSoft }
                Label { width: parent.width; text: "太长的一行会在结尾处省略，无论名字有多长都不会碰到边缘或压住别的内容" }
            }
        }
    }
    Component {
        id: coloursPart
        Section {
            title: "颜色"
            Grid {
                id: grid
                width: parent.width
                columns: 5
                spacing: Theme.smallGap
                Repeater {
                    model: [["纸", Theme.paper], ["深纸", Theme.paperDeep], ["线", Theme.line], ["淡墨", Theme.inkSoft], ["墨", Theme.ink],
                            ["主色", Theme.accent], ["浅主色", Theme.accentSoft], ["好", Theme.good], ["提醒", Theme.warn], ["错误", Theme.bad]]
                    Column {
                        required property var modelData
                        width: (grid.width - 4 * grid.spacing) / 5
                        spacing: 8 * Design.u
                        Rectangle {
                            width: parent.width
                            height: Math.round(110 * Design.u)
                            radius: Theme.smallRadius
                            color: parent.modelData[1]
                            border.color: Theme.line
                            border.width: Theme.hairline
                        }
                        Label {
                            width: parent.width
                            horizontalAlignment: Text.AlignHCenter
                            text: parent.modelData[0]
                            font.pixelSize: Theme.tiny
                            color: Theme.inkSoft
                        }
                    }
                }
            }
        }
    }
    Component {
        id: buttonsPart
        Section {
            title: "按钮"
            Column {
                width: parent.width
                spacing: Theme.gap
                PushButton { width: parent.width; text: "开始练习"; icon: "play"; onClicked: notice.show("开始练习") }
                Grid {
                    id: two
                    width: parent.width
                    columns: 2
                    spacing: Theme.gap
                    readonly property real share: (width - spacing) / 2
                    PushButton { width: two.share; text: "登录" }
                    PushButton { width: two.share; text: "登录中"; busy: true }
                    PushButton { width: two.share; text: "稍后再说"; kind: "plain" }
                    PushButton { width: two.share; text: "不可用"; enabled: false }
                    PushButton { width: two.share; text: "删除作品"; kind: "danger"; icon: "trash-2" }
                    PushButton { width: two.share; text: "忘记密码"; kind: "quiet" }
                    PushButton { width: two.share; text: "名字特别特别长的按钮"; kind: "plain" }
                    PushButton { width: two.share; text: "不可用"; kind: "plain"; enabled: false }
                }
                Row {
                    spacing: Theme.gap
                    PushButton { text: "关注"; small: true; icon: "plus" }
                    PushButton { text: "已关注"; small: true; kind: "plain" }
                    PushButton { text: "全部"; small: true; kind: "quiet" }
                }
                Row {
                    spacing: Theme.smallGap
                    IconButton { icon: "skip-back" }
                    IconButton { icon: "play"; filled: true; ground: Theme.accent; color: Theme.accentInk }
                    IconButton { icon: "skip-forward" }
                    IconButton { icon: "heart"; filled: true; ground: Theme.paperDeep }
                    IconButton { icon: "message-circle"; badge: 12 }
                    IconButton { icon: "share-2"; enabled: false }
                }
            }
        }
    }
    Component {
        id: fieldsPart
        Section {
            title: "输入"
            Column {
                width: parent.width
                spacing: Theme.gap
                InputField { id: phone; width: parent.width; label: "手机号"; placeholder: "请输入手机号"; kind: "telephone"; icon: "smartphone"; next: code }
                InputField {
                    id: code
                    width: parent.width
                    label: "验证码"
                    placeholder: "六位数字"
                    kind: "code"
                    next: password
                    PushButton { small: true; kind: "quiet"; text: "获取验证码"; onClicked: notice.show("已发送") }
                }
                InputField { id: password; width: parent.width; label: "密码"; text: "secret88"; kind: "password"; next: wrong }
                InputField { id: wrong; width: parent.width; label: "昵称"; text: "小明"; error: "这个昵称已经有人用了"; onSubmitted: notice.show("已提交") }
                InputField { width: parent.width; text: "不能修改"; enabled: false }
                InputArea { width: parent.width; label: "说说你的练习"; placeholder: "今天弹得怎么样？"; lines: 3; maximumLength: 200 }
                TickBox { text: "我已阅读并同意"; PushButton { small: true; kind: "quiet"; text: "服务条款" } }
            }
        }
    }
    Component {
        id: choicesPart
        Section {
            title: "选择与进度"
            Column {
                width: parent.width
                spacing: Theme.gap
                SegmentBar { width: parent.width; choices: ["全部", "课程", "曲目"] }
                Row {
                    spacing: Theme.bigGap
                    Toggle { checked: true }
                    Toggle {}
                    Toggle { checked: true; enabled: false }
                    Toggle { enabled: false }
                }
                ValueSlider { id: slider; width: parent.width; value: 0.4 }
                ValueSlider { width: parent.width; value: 0.7; enabled: false }
                ProgressLine { width: parent.width; value: slider.value }
                Row {
                    spacing: Theme.bigGap
                    Spinner {}
                    Spinner { size: 60 * Design.u; color: Theme.inkSoft; anchors.verticalCenter: parent.verticalCenter }
                    Badge { count: 3; anchors.verticalCenter: parent.verticalCenter }
                    Badge { count: 120; anchors.verticalCenter: parent.verticalCenter }
                    Badge { dot: true; anchors.verticalCenter: parent.verticalCenter }
                }
            }
        }
    }
    Component {
        id: rowsPart
        Section {
            title: "列表"
            padding: 0
            Column {
                width: parent.width
                ListRow { width: parent.width; inset: Theme.gap; icon: "bluetooth"; title: "连接钢琴"; detail: "已连接"; chevron: true }
                ListRow { width: parent.width; inset: Theme.gap; icon: "volume-2"; title: "按键声音"; Toggle { checked: true } }
                ListRow { width: parent.width; inset: Theme.gap; picture: "qrc:/assets/gallery.jpg"; title: "月光奏鸣曲 第一乐章"; note: "贝多芬 · 难度 4"; chevron: true }
                ListRow { width: parent.width; inset: Theme.gap; person: true; title: "一个名字特别特别长的同学也要放得下"; note: "昨天练习了 35 分钟，弹对了一百二十个音"; detail: "12:30" }
                ListRow { width: parent.width; inset: Theme.gap; icon: "lock"; title: "不可用"; enabled: false; line: false }
            }
        }
    }
    Component {
        id: picturesPart
        Section {
            title: "图片"
            Column {
                width: parent.width
                spacing: Theme.gap
                Row {
                    spacing: Theme.gap
                    Picture { width: Math.round(420 * Design.u); height: Math.round(280 * Design.u); radius: Theme.radius; address: "qrc:/assets/gallery.jpg" }
                    Picture { width: Math.round(280 * Design.u); height: width; radius: Theme.radius; address: "nowhere" }
                }
                Row {
                    spacing: Theme.gap
                    RoundPicture { size: 180 * Design.u; address: "qrc:/assets/gallery.jpg" }
                    RoundPicture { anchors.verticalCenter: parent.verticalCenter; address: "qrc:/assets/gallery.jpg" }
                    RoundPicture { anchors.verticalCenter: parent.verticalCenter }
                    RoundPicture { anchors.verticalCenter: parent.verticalCenter; size: 90 * Design.u }
                }
            }
        }
    }
    Component {
        id: wheelsPart
        Section {
            title: "滚轮"
            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: Theme.gap
                WheelPicker { model: 40; textOf: i => 1990 + i + " 年"; currentIndex: 25 }
                WheelPicker { model: 12; textOf: i => i + 1 + " 月"; currentIndex: 5 }
                WheelPicker { model: ["上午", "下午", "晚上"]; width: 200 * Design.u }
            }
        }
    }
    Component {
        id: statesPart
        Section {
            title: "页面状态"
            Column {
                width: parent.width
                spacing: Theme.gap
                SegmentBar { id: which; width: parent.width; choices: ["加载", "空", "失败"] }
                Item {
                    width: parent.width
                    height: Math.round(660 * Design.u)
                    StateView {
                        state: ["loading", "empty", "failed"][which.currentIndex]
                        emptyText: "暂没作品哦~"
                        onRetry: which.currentIndex = 0
                    }
                }
            }
        }
    }
    Component {
        id: boxesPart
        Section {
            title: "弹出"
            Grid {
                id: openers
                width: parent.width
                columns: 2
                spacing: Theme.gap
                readonly property real share: (width - spacing) / 2
                PushButton { width: openers.share; kind: "plain"; text: "询问"; onClicked: ask.open() }
                PushButton { width: openers.share; kind: "plain"; text: "告知"; onClicked: tell.open() }
                PushButton { width: openers.share; kind: "plain"; text: "选项"; onClicked: pick.open() }
                PushButton { width: openers.share; kind: "plain"; text: "新页面"; onClicked: sheet.open() }
            }
        }
    }
    Component {
        id: pullingPart
        Section {
            title: "可下拉的列表"
            padding: 0
            PullList {
                id: pull
                width: parent.width
                height: Math.round(900 * Design.u)
                model: 30
                loaded: "没有更多数据了～"
                refreshed: "更新成功"
                onRefresh: { refreshing = true; work.restart() }
                onMore: { loadingMore = true; work.restart() }
                delegate: ListRow {
                    required property int index
                    width: ListView.view.width
                    inset: Theme.gap
                    title: "第 " + (index + 1) + " 首练习曲"
                    detail: "车尔尼"
                    chevron: true
                }
                Timer { id: work; interval: 1200; onTriggered: pull.refreshing = pull.loadingMore = false }
            }
        }
    }

    PromptBox { id: ask; title: "删除作品"; text: "删除后不能恢复，确定要删除吗？"; accept: "删除"; refuse: "取消"; kind: "danger" }
    PromptBox { id: tell; text: "钢琴已断开，请检查蓝牙后重新连接。"; accept: "知道了" }
    ChoiceSheet { id: pick; title: "更换头像"; choices: ["拍照", "从相册选择", "使用默认头像"]; current: 1; onChosen: index => notice.show(choices[index]) }
    Sheet {
        id: sheet
        PageHeader { id: top; title: "新页面"; onBack: sheet.close() }
        Item {
            anchors { left: parent.left; right: parent.right; top: top.bottom; bottom: parent.bottom }
            StateView { state: "empty"; emptyText: "这里还什么都没有"; emptyButton: "返回"; onRetry: sheet.close() }
        }
        BackHandler { enabled: sheet.isOpen; onBack: sheet.close() }
    }
    NoticeBar { id: notice }
}
