pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The tabs at the lower edge: `tabs: [{icon: "house", label: "首页"}, {icon: "user", label: "我的", badge: 3}]`.
// A touch moves `currentIndex` and raises chosen(index); touching the current one raises it too.
Rectangle {
    id: root
    property var tabs: []
    property int currentIndex: 0
    signal chosen(int index)

    /// Left and right of the tabs: on a wide screen they stay together in the middle.
    readonly property real edge: Math.max(Theme.gap, Math.round((width - 1600 * Design.u) / 2))

    width: parent ? parent.width : implicitWidth
    implicitHeight: Math.round(Math.max(184 * Design.u, 106 * Design.u + 1.6 * Theme.tiny))
    color: Theme.card

    Rectangle {
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
    Row {
        anchors.fill: parent
        anchors.leftMargin: root.edge
        anchors.rightMargin: root.edge
        Repeater {
            model: root.tabs.length // not the array: a new badge would make all tabs anew, under the finger
            PressBase {
                id: tab
                required property int index
                readonly property var modelData: root.tabs[index] ?? {}
                readonly property color ink: index === root.currentIndex ? Theme.accent : Theme.inkSoft
                width: parent.width / root.tabs.length
                height: parent.height
                activeFocusOnTab: true
                onClicked: {
                    Widgets.assign(root, "currentIndex", index)
                    root.chosen(index)
                }
                Icon {
                    id: sign
                    name: tab.modelData.icon || ""
                    size: 76 * Design.u
                    color: tab.ink
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: Math.round(26 * Design.u) + (tab.pressed ? Theme.hairline : 0)
                }
                Label {
                    anchors.horizontalCenter: parent.horizontalCenter
                    anchors.top: sign.bottom
                    anchors.topMargin: 4 * Design.u
                    width: Math.min(implicitWidth, parent.width - Theme.smallGap)
                    text: tab.modelData.label || ""
                    color: tab.ink
                    font.pixelSize: Theme.tiny
                    strong: tab.index === root.currentIndex
                }
                Badge {
                    count: tab.modelData.badge || 0
                    x: sign.x + sign.width - height / 2
                    y: 12 * Design.u
                }
                FocusRing { anchors.margins: 4 * Design.u; radius: Theme.radius }
            }
        }
    }
}
