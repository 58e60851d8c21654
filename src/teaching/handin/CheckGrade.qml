import QtQuick
import Engine
import Teaching

// The buttons of a row of the homework history. `work` is the row's WorkData.
Row {
    id: root
    property var work

    spacing: Theme.smallGap

    PushButton { small: true; kind: "plain"; icon: "send"; text: "再次提交"; onClicked: ExamCardActions.OnSubmitClick(root.work) }
    PushButton { small: true; kind: "plain"; icon: "eye"; text: "查看演奏"; onClicked: ExamCardActions.OnGradeClick(root.work) }
}
