import QtQuick
import Engine

// A field of the profile: its name, and its value in one line.
ListRow {
    id: root
    property string value

    width: parent.width
    inset: Theme.gap
    chevron: true

    Label {
        width: Math.min(Math.ceil(implicitWidth), 0.62 * root.width)
        text: root.value.replace(/\n/g, " ") || "未填写"
        color: root.value !== "" ? Theme.inkSoft : Theme.inkFaint
    }
}
