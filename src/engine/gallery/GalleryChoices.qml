import QtQuick
import Engine

// Switches, sliders and signs of progress.
GallerySection {
    title: "选择与进度"
    Column {
        width: parent.width
        spacing: Theme.gap
        SegmentBar { width: parent.width; choices: ["全部", "课程", "曲目"] }
        Row {
            spacing: Theme.bigGap
            Toggle { checked: true }
            Toggle {}
            Toggle { checked: true; enabled: false }
            Toggle { enabled: false }
        }
        ValueSlider { id: slider; width: parent.width; value: 0.4 }
        ValueSlider { width: parent.width; value: 0.7; enabled: false }
        ProgressLine { width: parent.width; value: slider.value }
        Row {
            spacing: Theme.bigGap
            Spinner {}
            Spinner { size: 60 * Design.u; color: Theme.inkSoft; anchors.verticalCenter: parent.verticalCenter }
            Badge { count: 3; anchors.verticalCenter: parent.verticalCenter }
            Badge { count: 120; anchors.verticalCenter: parent.verticalCenter }
            Badge { dot: true; anchors.verticalCenter: parent.verticalCenter }
        }
    }
}
