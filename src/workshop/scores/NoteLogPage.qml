pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Shell
import Workshop

// A line for each note of a score.
Page {
    id: page

    XmlRead1 { id: script }

    PageHeader { id: header; title: "读谱日志"; onBack: page.close() }
    ListView {
        id: list
        anchors { fill: parent; topMargin: header.height }
        clip: true
        model: script.notes
        delegate: Item {
            id: row
            required property string modelData
            width: list.width
            height: line.height + 2 * Theme.smallGap
            Label {
                id: line
                anchors.centerIn: parent
                width: parent.width - 2 * Theme.pagePadding
                text: row.modelData
                wrapMode: Text.Wrap
                color: Theme.inkSoft
                font.pixelSize: Theme.small
            }
            Rectangle { anchors.bottom: parent.bottom; width: parent.width; height: Theme.hairline; color: Theme.line }
        }
    }
    LoadView { anchors.topMargin: header.height; load: script.load }
}
