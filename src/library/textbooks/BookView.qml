pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device
import Shell
import Library

// The open book: cover, author and buttons, and below them its chapters and songs.
Item {
    id: root
    required property Course course
    readonly property ShelfBook book: course.book

    PageHeader {
        id: header
        title: root.book.shortName
        onBack: root.course.ReturnClick()
        IconButton { visible: !reloading.visible; icon: "refresh-cw"; hint: "重新加载"; enabled: !root.book.load.busy; onClicked: root.course.UpdateLoad() }
        Item {
            id: reloading
            visible: root.book.load.busy && root.book.load.state !== "loading"
            width: Theme.touch
            height: Theme.touch
            Spinner { anchors.centerIn: parent }
        }
        PianoButton { look: EditorPages.SongLook }
    }
    BookCover {
        id: cover
        anchors { top: header.bottom; left: parent.left; leftMargin: Theme.pagePadding }
        width: Math.round(330 * Design.u)
        address: root.book.cover
    }
    Column {
        id: about
        anchors { top: cover.top; left: cover.right; leftMargin: Theme.pagePadding; right: parent.right; rightMargin: Theme.pagePadding }
        spacing: Theme.smallGap
        Label { width: about.width; text: root.book.title; font.pixelSize: Theme.heading; strong: true; wrapMode: Text.Wrap; maximumLineCount: 2 }
        Row {
            visible: root.book.author !== ""
            spacing: Theme.smallGap
            RoundPicture { size: Math.round(96 * Design.u); address: root.book.authorPicture }
            Label { anchors.verticalCenter: parent.verticalCenter; text: root.book.author; color: Theme.inkSoft }
        }
        Label { text: root.book.countText; color: Theme.inkFaint; font.pixelSize: Theme.small }
    }
    Row {
        id: buttons
        x: about.x
        y: Math.max(cover.y + cover.height - height, about.y + about.height + Theme.smallGap)
        spacing: Theme.smallGap
        PushButton {
            small: true
            icon: root.book.download.complete ? "check" : "download"
            kind: root.book.download.complete ? "plain" : "accent"
            text: "全部下载"
            busy: root.book.download.running
            enabled: root.book.load.state === "ready" && !busy
            onClicked: root.course.DownloadAll()
        }
        PushButton { visible: root.book.preface !== ""; small: true; kind: "plain"; icon: "book-open"; text: "前言"; onClicked: root.course.OnPrefaceClick() }
    }
    Item {
        id: progress
        anchors { top: buttons.bottom; topMargin: Theme.smallGap; left: cover.left; right: about.right }
        height: status.text !== "" ? Math.round(96 * Design.u) : Theme.gap
        ProgressLine {
            anchors { left: parent.left; right: parent.right; rightMargin: 330 * Design.u; verticalCenter: parent.verticalCenter }
            visible: status.text !== ""
            value: root.book.download.progress
            fill: root.book.download.complete ? Theme.good : Theme.accent
        }
        Label {
            id: status
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            text: root.book.download.status
            color: root.book.download.running || root.book.download.complete ? Theme.inkSoft : Theme.bad
            font.pixelSize: Theme.small
        }
    }
    Rectangle { anchors.bottom: list.top; width: parent.width; height: Theme.hairline; color: Theme.line }
    ListView {
        id: list
        anchors { top: progress.bottom; bottom: parent.bottom }
        width: parent.width
        clip: true
        bottomMargin: Math.round(240 * Design.u) // the last row can be scrolled clear of what floats over the page
        reuseItems: false // Qt 6.4 would hand rows of the last book to the next one, with their old texts
        model: root.book.rows
        delegate: BookRow { width: list.width; onClicked: root.book.openRow(index) }
    }
    Item {
        anchors.fill: list
        LoadView { load: root.book.load; failedText: root.book.failedText; emptyIcon: "book-open"; emptyText: "这本教材还没有曲目" }
    }
}
