pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// A row of numbers of the force table: `names` are their stored names, `labels` what stands over them.
Row {
    id: root
    required property PlaySettings script
    property list<string> names
    property list<string> labels
    property real fieldWidth

    spacing: Theme.smallGap

    Repeater {
        model: root.names.length
        InputField {
            required property int index
            objectName: root.names[index]
            width: root.fieldWidth
            kind: "number"
            maximumLength: 4
            label: root.labels[index]
            text: root.script.powerList[root.names[index]]
            onEdited: root.script.setPower(root.names[index], text)
        }
    }
}
