import QtQuick
import Engine

// Buttons of every kind and state.
GallerySection {
    id: root
    title: "按钮"
    Column {
        width: parent.width
        spacing: Theme.gap
        PushButton { width: parent.width; text: "开始练习"; icon: "play"; onClicked: root.notice.show("开始练习") }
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
