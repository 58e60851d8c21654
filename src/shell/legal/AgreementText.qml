pragma ComponentBehavior: Bound
import QtQuick
import Engine

// A page of reading: a header, an opening line and numbered sections, in a column that stays easy to read on wide
// screens.
Page {
    id: root
    property string title
    property string updated
    property string opening
    property var sections: [] // {title, text}

    PageHeader {
        id: header
        title: root.title
        onBack: root.close()
    }
    Flickable {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        contentHeight: page.height + 2 * Theme.bigGap
        boundsBehavior: Flickable.DragOverBounds
        clip: true

        Column {
            id: page
            y: Theme.bigGap
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
            spacing: Theme.bigGap

            Column {
                width: parent.width
                spacing: Theme.gap
                Label {
                    width: parent.width
                    text: root.opening
                    wrapMode: Text.Wrap
                    lineHeight: 1.25
                }
                Label {
                    text: "更新日期：" + root.updated
                    color: Theme.inkSoft
                    font.pixelSize: Theme.small
                }
            }
            Repeater {
                model: root.sections
                Column {
                    required property int index
                    required property var modelData
                    width: page.width
                    spacing: Theme.smallGap
                    Label {
                        width: parent.width
                        text: (parent.index + 1) + ". " + parent.modelData.title
                        strong: true
                        wrapMode: Text.Wrap
                    }
                    Label {
                        width: parent.width
                        text: parent.modelData.text
                        color: Theme.inkSoft
                        wrapMode: Text.Wrap
                        lineHeight: 1.25
                    }
                }
            }
        }
    }
}
