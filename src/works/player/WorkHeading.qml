import QtQuick
import Engine
import Works

// What stands below a work's video: its title, its author, a row of buttons (the children) and the heading of the list
// that follows. Give it a width.
Column {
    id: root
    required property WorkAuthor author
    property string title
    property string listTitle
    default property alias buttons: buttonRow.data
    readonly property real innerWidth: width - 2 * Theme.pagePadding
    // Of one of `count` buttons that fill the row.
    function share(count: int): int { return Math.floor((innerWidth - (count - 1) * buttonRow.spacing) / count) }

    leftPadding: Theme.pagePadding
    topPadding: Theme.gap
    bottomPadding: Theme.smallGap
    spacing: Theme.smallGap

    Label {
        width: root.innerWidth
        text: root.title
        font.pixelSize: Theme.heading
        strong: true
        wrapMode: Text.Wrap
        maximumLineCount: 2
    }
    AuthorCard { width: root.innerWidth; author: root.author }
    Row { id: buttonRow; spacing: Theme.smallGap }
    Label { topPadding: Theme.gap; text: root.listTitle; strong: true }
}
