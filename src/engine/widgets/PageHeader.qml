import QtQuick
import Engine

// The top of a page: back button, title in the middle, children as buttons at the right end.
// `PageHeader { title: "设置"; onBack: script.back(); IconButton { icon: "search" } }`
Item {
    id: root
    property string title
    property bool canGoBack: true
    property color color: Theme.ink
    default property alias actions: right.data
    signal back()

    implicitHeight: Math.max(Theme.touch, Math.round(168 * Design.u))
    width: parent ? parent.width : implicitWidth

    IconButton {
        id: left
        x: Math.max(0, Theme.pagePadding - (width - size) / 2 - 0.3 * size) // the arrow stands in the middle of its icon
        anchors.verticalCenter: parent.verticalCenter
        visible: root.canGoBack
        icon: "chevron-left"
        hint: "返回"
        size: 76 * Design.u
        color: root.color
        onClicked: root.back()
    }
    Label {
        readonly property real side: Math.max(left.x + left.width, parent.width - right.x) + Theme.smallGap
        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 2 * side)
        text: root.title
        color: root.color
        font.pixelSize: Theme.heading
        strong: true
    }
    Row {
        id: right
        anchors.right: parent.right
        anchors.rightMargin: Theme.pagePadding - 32 * Design.u
        anchors.verticalCenter: parent.verticalCenter
    }
}
