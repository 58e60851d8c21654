pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Live

// The comments of a class, the newest at the bottom. It follows them, unless the user has scrolled back to older ones.
// Only those in sight have an item.
Item {
    id: root
    property alias model: list.model
    property alias notice: greeting.text // stands above the comments until they need its place
    property bool follows: true

    function showNewest() {
        list.positionViewAtEnd()
        follows = true // last, since the end of a glide counts as scrolling back
    }
    function follow() {
        if (follows && !list.moving)
            list.positionViewAtEnd()
    }

    clip: true

    Label {
        id: greeting
        y: Theme.gap
        width: parent.width
        opacity: y + height + Theme.smallGap < list.y ? 1 : 0
        wrapMode: Text.Wrap
        font.pixelSize: Theme.small
        color: Stage.inkSoft
        Behavior on opacity { NumberAnimation { duration: Theme.slide } }
    }
    ListView {
        id: list
        objectName: "liveComments"
        y: Math.max(0, height - contentHeight) // a few comments stand at the bottom too
        width: root.width
        height: root.height
        spacing: Math.round(16 * Design.u)
        cacheBuffer: Math.max(0, root.height)
        currentIndex: -1
        boundsBehavior: Flickable.StopAtBounds
        onCountChanged: Qt.callLater(root.follow)
        onHeightChanged: Qt.callLater(root.follow)
        onMovementEnded: root.follows = atYEnd

        delegate: Rectangle {
            id: comment
            required property var model
            readonly property int side: 32 * Design.u
            width: words.x + words.width + side
            height: words.y * 2 + words.height
            radius: Math.round(44 * Design.u)
            color: Stage.glass

            Label {
                id: name
                x: comment.side
                y: words.y
                width: Math.min(Math.ceil(implicitWidth), 0.3 * list.width)
                text: comment.model.nickname + ":"
                font.pixelSize: words.font.pixelSize
                elide: Text.ElideMiddle
                color: Stage.name
            }
            EmojiText {
                id: words
                x: name.x + name.width + Math.round(14 * Design.u)
                y: Math.round(14 * Design.u)
                width: Math.min(implicitWidth, list.width - x - comment.side)
                text: comment.model.failed ? comment.model.text + "（未发出）" : comment.model.text
                maximumLineCount: 9 // room for the longest that the bar takes
                font.pixelSize: Theme.small
                color: comment.model.failed ? Stage.inkSoft : Stage.ink
            }
        }
    }
    Rectangle { // older comments fade out
        width: parent.width
        height: Math.round(90 * Design.u)
        visible: !list.atYBeginning
        gradient: Gradient {
            GradientStop { position: 0; color: Stage.ground }
            GradientStop { position: 1; color: Qt.alpha(Stage.ground, 0) }
        }
    }
    PushButton {
        anchors { right: parent.right; bottom: parent.bottom }
        visible: !root.follows
        small: true
        kind: "plain"
        icon: "arrow-down"
        text: "最新"
        onClicked: root.showNewest()
    }
}
