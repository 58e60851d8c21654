pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The colours of the theme.
GallerySection {
    title: "颜色"
    Grid {
        id: grid
        width: parent.width
        columns: 5
        spacing: Theme.smallGap
        Repeater {
            model: [["纸", Theme.paper], ["深纸", Theme.paperDeep], ["线", Theme.line], ["淡墨", Theme.inkSoft], ["墨", Theme.ink],
                    ["主色", Theme.accent], ["浅主色", Theme.accentSoft], ["好", Theme.good], ["提醒", Theme.warn], ["错误", Theme.bad]]
            Column {
                required property var modelData
                width: (grid.width - 4 * grid.spacing) / 5
                spacing: 8 * Design.u
                Rectangle {
                    width: parent.width
                    height: Math.round(110 * Design.u)
                    radius: Theme.smallRadius
                    color: parent.modelData[1]
                    border.color: Theme.line
                    border.width: Theme.hairline
                }
                Label {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: parent.modelData[0]
                    font.pixelSize: Theme.tiny
                    color: Theme.inkSoft
                }
            }
        }
    }
}
