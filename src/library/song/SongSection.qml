import QtQuick
import Engine
import Shell

// The heading of a part of the song page and, while its rows aren't there, a few lines that say why. A LoadView would
// take too much of a page that has two such parts.
Column {
    id: root
    required property LoadState load
    property string title
    property string emptyText
    property string action
    signal actionClicked()
    readonly property bool empty: load.state === "empty"

    topPadding: Math.round(48 * Design.u)

    RetryOnline { failed: root.load.state === "failed"; onRetry: root.load.reload() }
    Item {
        width: root.width
        height: Theme.touch
        Label {
            x: Theme.pagePadding
            anchors.verticalCenter: parent.verticalCenter
            text: root.title
            font.pixelSize: Theme.heading
            strong: true
        }
        PushButton {
            visible: root.action !== "" && !root.empty
            anchors { right: parent.right; rightMargin: Theme.pagePadding - side }
            kind: "quiet"
            text: root.action
            onClicked: root.actionClicked()
        }
    }
    Rectangle {
        visible: root.load.state !== "ready"
        x: Theme.pagePadding
        width: root.width - 2 * x
        height: Math.round(280 * Design.u)
        radius: Theme.radius
        color: Theme.paperDeep
        Column {
            anchors.centerIn: parent
            width: parent.width - 2 * Theme.pagePadding
            spacing: Theme.smallGap
            Spinner { visible: root.load.state === "loading"; anchors.horizontalCenter: parent.horizontalCenter; size: Theme.icon }
            CentredText {
                text: root.load.state === "loading" ? Texts.loading : root.empty ? root.emptyText : root.load.failure || Texts.loadFailed
                color: Theme.inkSoft
                font.pixelSize: Theme.small
                maximumLineCount: root.load.state === "failed" ? 2 : 3
            }
            PushButton {
                visible: root.load.state === "failed"
                anchors.horizontalCenter: parent.horizontalCenter
                small: true
                kind: "plain"
                icon: "refresh-cw"
                text: "重试"
                onClicked: root.load.reload()
            }
        }
    }
    PushButton { // in the lower right corner, to which the empty text points
        visible: root.action !== "" && root.empty
        x: root.width - width - Theme.pagePadding + side
        kind: "quiet"
        text: root.action
        onClicked: root.actionClicked()
    }
}
