import QtQuick
import Engine
import Media

// A work's video on a dark ground, and its cover until the video has a picture.
Rectangle {
    id: root
    required property VideoPlayer video
    property string poster
    property real tallest: width // for a video that is higher than wide
    readonly property bool hasPicture: video.videoSize.width > 0

    implicitHeight: Math.round(Math.min(tallest, hasPicture ? Math.max(9 / 16, video.videoSize.height / video.videoSize.width) * width
                                                            : 9 / 16 * width))
    color: "black"

    Picture {
        anchors.fill: parent
        visible: !root.hasPicture && ready
        address: root.poster
        fill: Picture.Fit
    }
    VideoPicture {
        anchors.fill: parent
        player: root.video
    }
}
