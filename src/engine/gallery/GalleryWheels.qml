import QtQuick
import Engine

// The wheels.
GallerySection {
    title: "滚轮"
    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        spacing: Theme.gap
        WheelPicker { model: 40; textOf: i => 1990 + i + " 年"; currentIndex: 25 }
        WheelPicker { model: 12; textOf: i => i + 1 + " 月"; currentIndex: 5 }
        WheelPicker { model: ["上午", "下午", "晚上"]; width: 200 * Design.u }
    }
}
