pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The key of an inserted note: its octave or the pedal, then one of the octave's twelve keys.
Column {
    id: root
    required property EditTools tools

    component Choice: Rectangle {
        id: choice
        required property int index
        required property string modelData
        property bool picked
        signal clicked()

        height: Theme.touch
        radius: Theme.smallRadius
        color: picked ? Theme.accent : Theme.paperDeep
        opacity: enabled ? 1 : 0.35
        Label {
            anchors.centerIn: parent
            text: choice.modelData
            color: choice.picked ? Theme.accentInk : Theme.ink
            font.pixelSize: Theme.small
        }
        PressArea {
            anchors.fill: parent
            radius: choice.radius
            onClicked: choice.clicked()
        }
    }

    spacing: Theme.smallGap

    Grid {
        id: groups
        columns: 5
        spacing: Theme.smallGap / 2
        Repeater {
            model: ["大字二组", "大字一组", "大字组", "小字组", "小字一组", "小字二组", "小字三组", "小字四组", "小字五组", "踏板"]
            Choice {
                width: (root.width + groups.spacing) / groups.columns - groups.spacing
                picked: index === root.tools.pickedGroup
                onClicked: root.tools.insertKeySelectUp(index)
            }
        }
    }
    Grid {
        id: keys
        columns: 6
        spacing: groups.spacing
        Repeater {
            model: ["C", "♯C", "D", "♯D", "E", "F", "♯F", "G", "♯G", "A", "♯A", "B"]
            Choice {
                width: (root.width + keys.spacing) / keys.columns - keys.spacing
                enabled: root.tools.isOffered(root.tools.pickedGroup, index)
                picked: index === root.tools.pickedButton
                onClicked: root.tools.insertKeySelectDown(index)
            }
        }
    }
}
