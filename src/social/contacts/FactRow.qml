import QtQuick
import Engine

// A row of a Card that tells something: a short text at the right of its title, or, with `wide`, several lines below
// it. Only an `editable` one takes touches.
Item {
    id: root
    property string title
    property string text
    property bool wide: false
    property bool editable: false
    property bool line: true
    signal clicked()

    width: parent.width
    height: wide ? words.y + words.height + Theme.gap : name.height

    PressArea { anchors.fill: parent; visible: root.editable; radius: Theme.smallRadius; onClicked: root.clicked() }
    Label {
        id: name
        x: Theme.gap
        height: Math.round(156 * Design.u)
        verticalAlignment: Text.AlignVCenter
        text: root.title
    }
    Label {
        id: words
        x: root.wide ? Theme.gap : name.x + name.width + Theme.pagePadding
        y: Math.round(root.wide ? name.height - Theme.gap : (name.height - height) / 2)
        width: (root.editable ? arrow.x - Theme.smallGap : root.width - Theme.gap) - x
        horizontalAlignment: root.wide ? Text.AlignLeft : Text.AlignRight
        wrapMode: root.wide ? Text.Wrap : Text.NoWrap
        text: root.text
        color: Theme.inkSoft
        font.pixelSize: Theme.small
    }
    Icon {
        id: arrow
        visible: root.editable
        anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
        name: "chevron-right"
        size: 52 * Design.u
        color: Theme.inkFaint
    }
    Rectangle {
        visible: root.line
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; leftMargin: Theme.gap; rightMargin: Theme.gap }
        height: Theme.hairline
        color: Theme.line
    }
}
