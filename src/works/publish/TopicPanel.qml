pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The topics, each with the button to take part in it.
BottomPanel {
    id: root
    required property TopicChoice choice

    title: "参与话题"
    closeText: "完成"

    Repeater {
        model: root.choice.labels
        ListRow {
            id: row
            required property int index
            required property string modelData
            width: parent.width
            inset: 0
            title: modelData
            mark: index === root.choice.chosen
            line: index < root.choice.labels.length - 1
            onClicked: root.choice.OnTopicSelection(index)
            PushButton {
                width: Math.round(250 * Theme.handUnit)
                small: true
                activeFocusOnTab: false
                kind: row.mark ? "accent" : "plain"
                icon: row.mark ? "" : "plus"
                text: row.mark ? "参与中" : "参与"
                onClicked: row.clicked()
            }
        }
    }
}
