pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Media
import Social

// What both scanners show: the camera's picture with a frame to aim by, and below it a hint or the text that was read.
Item {
    id: root
    required property CodeScanningLogin scanner
    readonly property bool running: scanner.camera.state === Camera.Running

    CameraView { anchors.fill: parent; color: Theme.night; camera: root.scanner.camera }
    Item {
        id: frame
        readonly property real stroke: Math.round(10 * Design.u)
        visible: root.running
        anchors.centerIn: parent
        width: Math.round(780 * Design.u)
        height: width

        Repeater {
            model: 4
            Item {
                required property int index
                anchors.fill: frame
                rotation: 90 * index
                Rectangle { width: 110 * Design.u; height: frame.stroke; radius: height / 2; color: Theme.accent }
                Rectangle { width: frame.stroke; height: 110 * Design.u; radius: width / 2; color: Theme.accent }
            }
        }
        Rectangle {
            x: Theme.gap
            width: frame.width - 2 * x
            height: frame.stroke / 2
            color: Theme.accent
            opacity: 0.7
            NumberAnimation on y {
                running: frame.visible
                from: Theme.gap
                to: frame.height - Theme.gap
                duration: 3000
                loops: Animation.Infinite
            }
        }
    }
    Rectangle {
        visible: root.running || root.scanner.text !== ""
        anchors { top: frame.bottom; topMargin: Theme.bigGap; horizontalCenter: parent.horizontalCenter }
        width: words.width + 2 * Theme.gap
        height: words.height + 2 * Theme.smallGap
        radius: Theme.radius
        color: Theme.night
        CentredText {
            id: words
            x: Theme.gap
            y: Theme.smallGap
            room: Math.min(root.width - 4 * Theme.pagePadding, 1000 * Design.u)
            maximumLineCount: 4
            text: root.scanner.text || "将二维码放入框内，即可自动扫描"
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
    }
}
