import QtQuick
import Engine

// A picture from any address (web, local file, qrc:), filling its box (`fill`: Picture.Crop, Picture.Fit or
// Picture.Stretch) with corners of `radius`. Until it is there, or when it can't be had, a quiet ground with the icon
// `placeholder` shows; `ready` tells. Give it a size: pictures are loaded in just that size.
PictureBase {
    id: root
    property string placeholder: "image"
    property color ground: Theme.paperDeep

    Rectangle {
        anchors.fill: parent
        visible: !root.ready
        radius: root.radius
        color: root.ground
        Icon {
            anchors.centerIn: parent
            name: root.placeholder
            size: Math.min(parent.width, parent.height, 220 * Design.u) * 0.44
            color: Theme.inkFaint
        }
    }
}
