pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Library

// A group of the course menu: its header, and its pages while it is unfolded.
Card {
    id: root
    required property ScrollMenu course
    required property int index
    required property string title
    required property var lessons
    required property bool unfolded

    padding: 0
    height: rows.height

    Column {
        id: rows
        width: root.width
        PressArea {
            width: rows.width
            height: Math.round(172 * Design.u)
            radius: Theme.radius
            Accessible.role: Accessible.Button
            Accessible.name: root.title
            onClicked: root.course.ImageClick(root.index)
            Label { x: Theme.gap; anchors.verticalCenter: parent.verticalCenter; text: "0" + (root.index + 1); color: Theme.accent }
            Label { x: Math.round(132 * Design.u); anchors.verticalCenter: parent.verticalCenter; text: root.title; strong: true }
            Row {
                anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
                spacing: Theme.smallGap
                Label { visible: !root.unfolded; anchors.verticalCenter: parent.verticalCenter; text: root.lessons.length + " 节"; color: Theme.inkFaint; font.pixelSize: Theme.small }
                PushButton { visible: root.unfolded; small: true; kind: "plain"; text: "从头学起"; onClicked: root.course.StartClick() }
                Icon { anchors.verticalCenter: parent.verticalCenter; name: root.unfolded ? "chevron-up" : "chevron-down"; color: Theme.inkFaint }
            }
        }
        Repeater {
            model: root.unfolded ? root.lessons : []
            ListRow {
                required property var modelData
                width: rows.width
                inset: Theme.gap
                icon: "circle-play"
                title: modelData.heading
                note: modelData.summary
                chevron: true
                line: false
                onClicked: root.course.openLesson(modelData.page)
            }
        }
    }
}
