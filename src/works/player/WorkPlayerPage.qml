pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Device
import Shell
import Works

// A published work: its video, which the piano plays along with, and below it all about the work. Opened by PlayViode::open.
Page {
    id: page
    readonly property string noComments: "还没有新的评论哦~"

    PlayViode { id: player }
    Criticism { id: criticism; comments: player.comments }

    PageHeader {
        id: header
        visible: !player.fullScreen
        onBack: player.OnClose()
        Label {
            anchors.verticalCenter: parent.verticalCenter
            rightPadding: Theme.smallGap
            text: player.playback.pianoText
            color: player.playback.withPiano ? Theme.good : Theme.inkSoft
            font.pixelSize: Theme.small
        }
        PianoButton { objectName: "workPiano"; look: EditorPages.SongLook }
    }
    WorkPicture {
        id: screen
        video: player.playback.video
        poster: player.poster
        y: player.fullScreen ? 0 : header.height
        width: page.width
        height: player.fullScreen ? page.height : implicitHeight
        tallest: 0.42 * page.height
        WorkControls {
            script: player
            // A turned screen has smaller design units; a finger has not.
            scale: player.fullScreen ? Math.max(1, page.width / 2688 / Design.u) : 1
            transformOrigin: Item.TopLeft
            width: screen.width / scale
            height: screen.height / scale
        }
        BackHandler { enabled: player.fullScreen; onBack: player.OnCloesFull() }
    }

    Item { // The comments slide in here, so that the video stays in sight.
        anchors { top: screen.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: !player.fullScreen
        clip: true

        WorkList {
            id: list
            objectName: "workList"
            anchors.fill: parent
            source: player.recommendations ?? player.comments.preview
            emptyText: player.recommendations ? "暂无推荐" : page.noComments
            emptyIcon: player.recommendations ? "music" : "message-circle"
            delegate: player.recommendations ? recommendation : comment
            heading: WorkHeading {
                id: about
                width: list.width
                title: player.title
                author: player.author
                marks: player.marks
                listTitle: player.recommendations ? "相关推荐" : "全部评论"
                WorkButton {
                    objectName: "workComments"
                    width: about.room - (download.visible ? download.width + Theme.smallGap : 0)
                    icon: "message-circle"
                    text: player.comments.title
                    onClicked: commentSheet.open()
                }
                WorkButton {
                    id: download
                    objectName: "workDownload"
                    visible: player.download.state !== DownVideo.Downloaded
                    width: Math.round((busy ? 0.24 : 0.2) * about.innerWidth) // "88.88%" is longer than "下载"
                    icon: "download"
                    busy: player.download.state === DownVideo.Downloading
                    enabled: player.download.state !== DownVideo.Unavailable
                    text: busy ? player.download.progressText : "下载"
                    onClicked: player.download.OnDownVideo()
                }
            }
        }
        LazyCommentSheet { id: commentSheet; script: criticism; emptyText: page.noComments }
    }

    Component {
        id: recommendation
        RecommendedWork { width: list.width }
    }
    Component {
        id: comment
        CommentItem { width: list.width; comments: player.comments }
    }
}
