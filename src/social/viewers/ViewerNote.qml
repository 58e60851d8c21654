import QtQuick
import Engine
import Shell

// Says over a picture or video that it is on its way or can't be had. `state`: "loading", "failed", or else nothing is seen.
Rectangle {
    id: root
    signal retry()

    anchors.centerIn: parent
    width: Math.round(400 * Design.u)
    height: column.height + 2 * Theme.pagePadding
    radius: Theme.radius
    color: Theme.tag
    visible: state === "loading" || state === "failed"

    RetryOnline { failed: root.state === "failed"; onRetry: root.retry() }
    Column {
        id: column
        anchors.centerIn: parent
        spacing: Theme.gap
        Spinner {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.state === "loading"
            color: Theme.nightInk
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: root.state === "failed" ? "加载失败" : Texts.loading
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
        PushButton {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: root.state === "failed"
            small: true
            text: "重试"
            onClicked: root.retry()
        }
    }
}
