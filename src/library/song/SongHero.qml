import QtQuick
import Engine
import Library

// The top of the song page: picture and names, the three buttons, and the result of the last run.
Column {
    id: root
    required property SongPage song
    required property OldGrade lastResult
    property string composer
    property string picture
    signal commentsWanted()
    readonly property real innerWidth: width - 2 * Theme.pagePadding

    leftPadding: Theme.pagePadding
    topPadding: Theme.smallGap
    spacing: Math.round(48 * Design.u)

    Row {
        spacing: root.spacing
        Picture {
            id: poster
            width: Math.round(400 * Design.u)
            height: width
            radius: Theme.radius
            address: root.picture
            placeholder: "music"
        }
        Column {
            id: names
            anchors.verticalCenter: parent.verticalCenter
            width: root.innerWidth - poster.width - root.spacing
            spacing: Theme.smallGap
            Label {
                width: names.width
                text: root.song.title
                font.pixelSize: text.length > 12 ? Theme.heading : Theme.title
                strong: true
                wrapMode: Text.Wrap
                maximumLineCount: text.length > 12 ? 3 : 2
            }
            Label { width: names.width; visible: text !== ""; text: root.composer; color: Theme.inkSoft }
            Rectangle {
                visible: level.text !== ""
                width: level.width + 3 * Theme.smallGap
                height: level.height + Theme.smallGap
                radius: height / 2
                color: Theme.paperDeep
                Label { id: level; anchors.centerIn: parent; text: root.song.level; color: Theme.inkSoft; font.pixelSize: Theme.tiny }
            }
        }
    }
    Row {
        id: buttons
        readonly property int count: root.song.hasVideo ? 3 : 2
        readonly property real share: Math.floor((root.innerWidth - (count - 1) * spacing) / count)
        spacing: Theme.smallGap
        PushButton {
            objectName: "songFavourite"
            width: buttons.share
            height: Theme.touch
            small: true
            kind: root.song.favourite ? "danger" : "plain" // for its red heart
            icon: "heart"
            text: root.song.favourite ? "已收藏" : "收藏"
            onClicked: root.song.CollectClick()
        }
        PushButton {
            objectName: "songVideo"
            visible: root.song.hasVideo
            width: buttons.share
            height: Theme.touch
            small: true
            kind: "plain"
            icon: "circle-play"
            text: "示范视频"
            onClicked: root.song.PlayVedioClick()
        }
        PushButton {
            objectName: "songComments"
            width: buttons.share
            height: Theme.touch
            small: true
            kind: "plain"
            icon: "message-circle"
            text: "评论"
            onClicked: root.commentsWanted()
        }
    }
    Card {
        objectName: "songLastResult"
        visible: root.lastResult.grade !== ""
        width: root.innerWidth
        component Figure: Column {
            property alias value: value.text
            property alias caption: caption.text
            Label { id: value; anchors.horizontalCenter: parent.horizontalCenter; color: Theme.accent; font.pixelSize: Theme.heading; strong: true }
            Label { id: caption; anchors.horizontalCenter: parent.horizontalCenter; color: Theme.inkSoft; font.pixelSize: Theme.small }
        }
        Row {
            Figure { width: root.innerWidth / 2 - Theme.gap; value: root.lastResult.grade; caption: "上次成绩" }
            Figure { width: root.innerWidth / 2 - Theme.gap; value: root.lastResult.practiceTime; caption: "练习时长" }
        }
    }
}
