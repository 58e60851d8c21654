pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Workshop

// Rows of three numbers, which become commands for a piano on the older text link.
Page {
    id: page

    SendDate { id: script }

    PageHeader { id: header; title: "指令测试"; onBack: page.close() }
    Column {
        anchors { top: header.bottom; topMargin: Theme.gap; horizontalCenter: parent.horizontalCenter }
        width: parent.width - 2 * Theme.pagePadding
        spacing: Theme.gap

        Repeater {
            model: script.rowCount
            Row {
                id: row
                required property int index
                width: parent.width
                spacing: Theme.gap
                Repeater {
                    model: ["琴键", "参数", "力度"]
                    InputField {
                        required property int index
                        required property string modelData
                        width: (row.width - 2 * row.spacing) / 3
                        kind: "number"
                        maximumLength: index < 2 ? 2 : 3
                        placeholder: modelData
                        onEdited: script.setField(row.index, index, text)
                    }
                }
            }
        }
        PushButton { width: parent.width; text: "按下"; onClicked: script.onClick() }
        PushButton { width: parent.width; kind: "quiet"; text: "松开"; onClicked: script.upClick() }
        Label { width: parent.width; text: script.sent; wrapMode: Text.Wrap; horizontalAlignment: Text.AlignHCenter; color: Theme.inkSoft }
    }
}
