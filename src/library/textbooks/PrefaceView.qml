import QtQuick
import Engine
import Library

// A book's preface, and who wrote it.
Item {
    id: root
    required property ShelfBook book
    signal back()
    onBookChanged: paper.contentY = 0

    PageHeader { id: header; title: "前言"; onBack: root.back() }
    Flickable {
        id: paper
        anchors { top: header.bottom; bottom: parent.bottom }
        width: parent.width
        contentHeight: words.height
        clip: true
        Column {
            id: words
            x: Theme.bigGap
            width: paper.width - 2 * x
            topPadding: Theme.bigGap
            bottomPadding: Theme.bigGap
            spacing: Theme.pagePadding
            RoundPicture { anchors.horizontalCenter: parent.horizontalCenter; size: Math.round(320 * Design.u); address: root.book.authorPicture }
            Label { width: words.width; horizontalAlignment: Text.AlignHCenter; text: root.book.title; font.pixelSize: Theme.heading; strong: true }
            Paragraphs { width: words.width; text: root.book.preface }
            Rectangle { width: words.width; height: Theme.hairline; color: Theme.line }
            Label {
                width: words.width
                text: "这篇前言由琴房编写，不是教材作者的原文。封面和作者图也由琴房绘制。"
                color: Theme.inkFaint
                font.pixelSize: Theme.small
                wrapMode: Text.Wrap
            }
        }
    }
}
