import QtQuick
import Engine

// Gradients, spacing and the banner.
GallerySection {
    title: "文字效果与横幅"

    component Slide: Rectangle {
        property alias text: words.text
        anchors.fill: parent
        radius: Theme.radius
        color: Theme.accentSoft
        Label { id: words; anchors.centerIn: parent; font.pixelSize: Theme.heading; strong: true }
    }

    Column {
        width: parent.width
        spacing: Theme.gap
        Row {
            spacing: Theme.gap
            Label { text: "中间"; font.pixelSize: Theme.title; strong: true; TextColorExt { color: "#f0a030" } }
            Label { text: "上下"; font.pixelSize: Theme.title; strong: true; TextColorExt { color: "#f0a030"; isMid: false } }
            Label {
                text: "从左到右"
                font.pixelSize: Theme.title
                strong: true
                TextColorExt { color: "#f0a030"; isMid: false; mDirection: TextColorExt.Horizontal }
            }
            Icon { anchors.verticalCenter: parent.verticalCenter; name: "gem"; size: 96 * Design.u; color: Theme.accent; TextColorExt { color: "#f0a030" } }
        }
        TextSpacing1 { width: parent.width; wrapMode: Text.Wrap; text: "字与字、行与行之间都留得更宽，读起来像一段慢板。"; spacing_x: 16 * Design.u; spacing_y: 24 * Design.u }
        Banner {
            width: parent.width
            Slide { text: "每天弹一会儿" }
            Slide { text: "先慢，再快" }
            Slide { text: "左右手分开练" }
        }
    }
}
