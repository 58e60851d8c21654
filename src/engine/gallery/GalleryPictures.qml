import QtQuick
import Engine

// Pictures, there and missing.
GallerySection {
    title: "图片"
    Column {
        width: parent.width
        spacing: Theme.gap
        Row {
            spacing: Theme.gap
            Picture { width: Math.round(420 * Design.u); height: Math.round(280 * Design.u); radius: Theme.radius; address: "qrc:/assets/gallery.jpg" }
            Picture { width: Math.round(280 * Design.u); height: width; radius: Theme.radius; address: "nowhere" }
        }
        Row {
            spacing: Theme.gap
            RoundPicture { size: 180 * Design.u; address: "qrc:/assets/gallery.jpg" }
            RoundPicture { anchors.verticalCenter: parent.verticalCenter; address: "qrc:/assets/gallery.jpg" }
            RoundPicture { anchors.verticalCenter: parent.verticalCenter }
            RoundPicture { anchors.verticalCenter: parent.verticalCenter; size: 90 * Design.u }
        }
        Row {
            spacing: Theme.gap
            Repeater {
                model: [1, 0.75, 0.3, 0]
                Headdispose {
                    required property real modelData
                    address: "qrc:/assets/gallery.jpg"
                    showPercent: modelData
                }
            }
        }
    }
}
