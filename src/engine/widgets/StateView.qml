import QtQuick
import Engine

// Stands in for content that isn't there. `state`: "loading", "ready" (nothing is drawn), "empty" or "failed".
// Covers its parent, with a ground if given a `color`; touches go through except on the button. `retry` comes from the button of "failed", and of
// "empty" when `emptyButton` names it.
Rectangle {
    id: root
    property string loadingText: Texts.loading
    property string emptyText: "暂无内容"
    property string emptyIcon: "music"
    property string emptyButton
    property string failedText: Texts.loadFailed
    property string failedIcon: "cloud-off"
    property string failedButton: "重试"
    signal retry()

    anchors.fill: parent
    color: "transparent"
    visible: state === "loading" || state === "empty" || state === "failed"

    Column {
        anchors.centerIn: parent
        anchors.verticalCenterOffset: -0.04 * parent.height
        width: Math.min(parent.width - 2 * Theme.pagePadding, 900 * Theme.handUnit)
        spacing: Theme.gap
        Item {
            width: parent.width
            height: Math.round(220 * Design.u)
            Spinner {
                visible: root.state === "loading" && root.visible
                anchors.centerIn: parent
                size: 120 * Design.u
            }
            Rectangle {
                visible: root.state !== "loading"
                anchors.centerIn: parent
                width: parent.height
                height: width
                radius: width / 2
                color: Theme.paperDeep
                Icon {
                    anchors.centerIn: parent
                    name: root.state === "failed" ? root.failedIcon : root.emptyIcon
                    size: 104 * Design.u
                    color: Theme.inkSoft
                }
            }
        }
        CentredText {
            maximumLineCount: 4
            color: Theme.inkSoft
            text: root.state === "failed" ? root.failedText : root.state === "empty" ? root.emptyText : root.loadingText
        }
        PushButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: text !== ""
            kind: "plain"
            text: root.state === "failed" ? root.failedButton : root.state === "empty" ? root.emptyButton : ""
            icon: root.state === "failed" ? "refresh-cw" : ""
            onClicked: root.retry()
        }
    }
}
