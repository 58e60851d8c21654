import QtQuick
import Engine

// The date wheel with both of its ranges, and the endless number wheel.
GallerySection {
    title: "日期与数字"
    Column {
        width: parent.width
        spacing: Theme.gap
        SegmentBar { id: range; width: parent.width; choices: ["生日", "截止日期"] }
        DateWheel { width: parent.width; range: range.currentIndex === 0 ? Calendar.UpToToday : Calendar.FromToday }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: Theme.gap
            UI_Control_ScrollFlow { objectName: "SelectMinute"; startValue: 5; animSpeed: 4 }
            UI_Control_ScrollFlow { numbers: [120, 100, 80, 60, 40]; startValue: 5; animSpeed: 4 }
        }
    }
}
