pragma ComponentBehavior: Bound
import QtQuick
import Engine

// One design width of 600 under the rules of DesignScaler.
GallerySection {
    title: "缩放规则"
    Column {
        width: parent.width
        spacing: Theme.gap
        Repeater {
            model: [["按高度", DesignScaler.ByHeight], ["按宽度", DesignScaler.ByWidth], ["按宽度，平板除外", DesignScaler.ByWidthUnlessWide],
                    ["从不放大", DesignScaler.NeverLarger]]
            Rectangle {
                id: bar
                required property var modelData
                width: Math.min(parent.width, 600 * fit.u)
                height: Math.round(80 * Design.u)
                radius: Theme.smallRadius
                color: Theme.paperDeep
                DesignScaler { id: fit; rule: bar.modelData[1] }
                Label { x: Theme.smallGap; anchors.verticalCenter: parent.verticalCenter; text: bar.modelData[0] + " × " + fit.u.toFixed(2); font.pixelSize: Theme.small }
            }
        }
    }
}
