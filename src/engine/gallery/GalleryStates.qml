import QtQuick
import Engine

// What stands in for content.
GallerySection {
    title: "页面状态"
    Column {
        width: parent.width
        spacing: Theme.gap
        SegmentBar { id: which; width: parent.width; choices: ["加载", "空", "失败"] }
        Item {
            width: parent.width
            height: Math.round(660 * Design.u)
            StateView {
                state: ["loading", "empty", "failed"][which.currentIndex]
                emptyText: "暂没作品哦~"
                onRetry: which.currentIndex = 0
            }
        }
    }
}
