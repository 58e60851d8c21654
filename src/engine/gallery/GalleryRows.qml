import QtQuick
import Engine

// Rows of lists.
GallerySection {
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
