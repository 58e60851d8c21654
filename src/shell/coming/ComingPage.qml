import QtQuick
import Engine
import Shell
import Account

// Stands where a page will be that isn't built yet: a poster that says so, and what it will be for. With `canGoBack`
// it has the header of a page that was opened and emits `back`; without, that of a tab, or none without a title.
Rectangle {
    id: root
    property string title
    property string text
    property bool canGoBack: false
    property int lit: 4 // the white key that sounds, from the left
    property real below: 320 * Design.u // stays free: the piano button floats there
    signal back()

    anchors.fill: parent
    color: Theme.paper

    PageHeader {
        id: header
        visible: root.canGoBack
        title: root.title
        line: false
        onBack: root.back()
    }
    PageTitle { id: title; visible: !root.canGoBack; text: root.title }

    Rectangle {
        id: poster
        readonly property real room: root.height - y - root.below
        readonly property bool wide: width > 1.2 * room

        x: Theme.pagePadding
        y: Math.round(root.canGoBack ? header.height + Theme.smallGap : root.title !== "" ? title.y + title.height + Theme.gap : Theme.gap)
        width: parent.width - 2 * x
        height: Math.round(Math.min(room, (wide ? 0.56 : 1.4) * width))
        radius: Theme.radius
        color: Theme.card
        border.width: Theme.hairline
        border.color: Theme.line

        Column {
            id: words
            x: Theme.bigGap
            y: poster.wide ? Math.round((parent.height - height) / 2) : x
            width: poster.wide ? Math.max(0.32 * poster.width, 840 * Design.u) : parent.width - 2 * x
            spacing: Theme.smallGap
            Label {
                width: parent.width
                text: "即将开放"
                font.pixelSize: Theme.title
                strong: true
            }
            Label {
                width: parent.width
                wrapMode: Text.Wrap
                lineHeight: 1.2
                color: Theme.inkSoft
                text: root.text
            }
        }
        Rectangle {
            id: picture
            x: poster.wide ? words.x + words.width + Theme.gap : Theme.gap
            y: poster.wide ? Theme.gap : words.y + words.height + Theme.gap
            width: parent.width - x - Theme.gap
            height: parent.height - y - Theme.gap
            radius: Theme.smallRadius
            color: Theme.paper
            FlowingStaff {
                y: Math.round(0.6 * space) // the stems point up
                width: parent.width
                height: keys.y
                space: Math.min(width / 21.4, height / 13.4)
                line: "#d3c4ac"
                ink: Theme.ink
                accent: Theme.accent
            }
            KeyboardEdge {
                id: keys
                y: parent.height - height
                width: parent.width
                height: Math.round(Math.min(230 * Design.u, 0.28 * parent.height))
                lit: root.lit
            }
        }
    }
}
