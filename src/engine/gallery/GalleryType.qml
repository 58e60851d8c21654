import QtQuick
import Engine

// The sizes of type.
GallerySection {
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
