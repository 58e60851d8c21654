import QtQuick
import Engine
import Screens

// Stands where a page will be that isn't built yet: says so, and what it will be for. With `canGoBack` it has the
// header of a page that was opened and emits `back`; without, that of a tab.
Rectangle {
    id: root
    property string title
    property string text
    property bool canGoBack: false
    signal back()

    anchors.fill: parent
    color: Theme.paper

    PageHeader {
        visible: root.canGoBack
        title: root.title
        line: false
        onBack: root.back()
    }
    PageTitle { visible: !root.canGoBack; text: root.title }
    BackHandler { enabled: root.canGoBack; onBack: root.back() }
    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width - 2 * Theme.pagePadding, 860 * Design.u)
        spacing: Theme.gap
        KeysPicture { anchors.horizontalCenter: parent.horizontalCenter }
        Item { width: 1; height: Theme.smallGap }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: "即将开放"
            font.pixelSize: Theme.heading
            strong: true
        }
        Label {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            lineHeight: 1.2
            color: Theme.inkSoft
            text: root.text
        }
    }
}
