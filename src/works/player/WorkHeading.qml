import QtQuick
import Engine
import Works

// What stands below a work's video: its title, its author, a row of buttons and the heading of the list that follows. Give
// it a width. The row begins with like and collect; the children follow, and have `room` together.
Column {
    id: root
    required property WorkAuthor author
    required property WorkMarks marks
    property string title
    property string listTitle
    default property alias buttons: buttonRow.data
    readonly property real innerWidth: width - 2 * Theme.pagePadding
    readonly property int markWidth: Math.round(0.235 * innerWidth)
    readonly property real room: innerWidth - 2 * (markWidth + buttonRow.spacing)

    leftPadding: Theme.pagePadding
    topPadding: Theme.gap
    bottomPadding: Theme.smallGap
    spacing: Theme.smallGap

    component MarkButton: WorkButton {
        property bool marked: false
        kind: marked ? "danger" : "plain" // for its red
    }

    Label {
        width: root.innerWidth
        text: root.title
        font.pixelSize: Theme.heading
        strong: true
        wrapMode: Text.Wrap
        maximumLineCount: 2
    }
    AuthorCard { width: root.innerWidth; author: root.author }
    Row {
        id: buttonRow
        spacing: Theme.smallGap
        MarkButton {
            objectName: "workLike"
            width: root.markWidth
            marked: root.marks.liked
            icon: "heart"
            text: marked ? "已点赞" : "点赞"
            onClicked: root.marks.OnLikeButtonClick()
        }
        MarkButton {
            objectName: "workCollect"
            width: root.markWidth
            marked: root.marks.collected
            icon: "star"
            text: marked ? "已收藏" : "收藏"
            onClicked: root.marks.OnCollectButtonClick()
        }
    }
    Label { topPadding: Theme.gap; text: root.listTitle; strong: true }
}
