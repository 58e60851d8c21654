import QtQuick
import Engine
import Teaching

// The button of a row of the practice history. `work` is the row's WorkData.
PushButton {
    id: root
    property var work

    small: true
    kind: "plain"
    icon: "send"
    text: "交作业"
    onClicked: ExerciseCardActions.OnSubmitClick(root.work)
}
