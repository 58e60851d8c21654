import QtQuick
import Engine
import Social

// A picture, or the first frame of a video. A strip that is too thin to tap or too long for the chat is cut.
Picture {
    id: root
    required property OneMessgeAttribute message
    required property real room
    readonly property bool video: message.kind === OneMessgeAttribute.Video

    objectName: video ? "videoBubble" : "pictureBubble"
    width: Math.round(Math.min(Math.max(message.pictureSize.width * Design.u, Theme.touch), room))
    height: Math.round(Math.min(Math.max(message.pictureSize.height * Design.u, Theme.touch), 760 * Design.u))
    radius: Theme.radius
    address: message.picture
    placeholder: video ? "" : "image"

    Rectangle { // sets a white picture off from the page
        anchors.fill: parent
        radius: root.radius
        color: "transparent"
        border.width: Theme.hairline
        border.color: Theme.tint
    }
    PlayMark {
        anchors.centerIn: parent
        visible: root.video
    }
    Rectangle {
        anchors { right: parent.right; bottom: parent.bottom; margins: Theme.smallGap }
        visible: root.video && root.height > 2 * Theme.touch
        width: length.width + 2 * Theme.smallGap
        height: length.height
        radius: height / 2
        color: Theme.night
        Label {
            id: length
            anchors.centerIn: parent
            text: Math.floor(root.message.seconds / 60) + ":" + String(root.message.seconds % 60).padStart(2, "0")
            color: Theme.nightInk
            font.pixelSize: Theme.tiny
        }
    }
    PressArea {
        anchors.fill: parent
        radius: root.radius
        Accessible.role: Accessible.Button
        Accessible.name: root.video ? "视频" : "图片"
        onClicked: root.message.Onclick()
    }
}
