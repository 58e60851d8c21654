pragma ComponentBehavior: Bound
import QtQuick
import Engine

// Every widget in every state on one page: the place to judge and keep the look. Each section is a file
// GalleryNAME.qml.
Scene {
    id: scene
    readonly property int columns: Math.max(1, Math.floor((width - Theme.pagePadding) / (1100 * Design.u)))
    readonly property real columnWidth: (width - (columns + 1) * Theme.pagePadding) / columns
    readonly property var sections: ["Type", "Colours", "Buttons", "Fields", "Inputs", "Emoji", "Choices", "Rows", "Pictures", "Wheels", "Dates",
                                     "Effects", "Motion", "States", "Boxes", "Pulling", "Scaling", "Pools"]

    PageHeader {
        id: header
        title: "样式"
        onBack: notice.show("返回")
        IconButton { icon: "list"; hint: "列表样例"; onClicked: Pages.open("SampleLists") }
        IconButton { icon: "mail"; hint: "联系我们"; onClicked: Pages.open("contactUs") }
        IconButton { icon: "bell"; badge: 8; onClicked: notice.show("没有新消息", "bell") }
    }
    Flickable {
        objectName: "sections"
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: tabs.top }
        contentHeight: page.height + 2 * Theme.bigGap
        clip: true
        Row {
            id: page
            x: Theme.pagePadding
            y: Theme.gap
            spacing: Theme.pagePadding
            Repeater {
                model: scene.columns
                Column {
                    id: column
                    required property int index
                    width: scene.columnWidth
                    spacing: Theme.bigGap
                    Repeater {
                        model: scene.sections.filter((s, i) => i % scene.columns === column.index)
                        Loader {
                            required property string modelData
                            width: column.width
                            Component.onCompleted: setSource("Gallery" + modelData + ".qml", {notice: notice, scene: scene})
                        }
                    }
                }
            }
        }
    }
    BottomTabs {
        id: tabs
        anchors.bottom: parent.bottom
        tabs: [{icon: "house", label: "首页"}, {icon: "book-open", label: "课程"}, {icon: "piano", label: "练琴"},
               {icon: "message-circle", label: "消息", badge: 128}, {icon: "user-round", label: "我的"}]
    }
    NoticeBar { id: notice }
}
