import QtQuick
import Engine
import Media
import People

// A tile of the picture library, with its mark. It takes the size of a cell.
PressBase {
    id: root
    required property var model
    required property PictureSelect script
    readonly property int gap: Math.round(12 * Design.u)
    readonly property int number: script.marked.indexOf(model.Id) + 1
    readonly property color markColor: script.deleteMode ? Theme.bad : Theme.accent

    objectName: "picture " + model.Id
    reach: 0
    subject: model.Id // an upload that ends moves all pictures on
    opacity: pressed ? 0.7 : 1
    activeFocusOnTab: true
    Accessible.role: Accessible.CheckBox
    Accessible.name: "图片"
    Accessible.checked: number > 0
    onClicked: script.OnSelectClick(model.Id)

    Picture {
        x: Math.round(root.gap / 2)
        y: x
        width: parent.width - root.gap
        height: width
        radius: Theme.smallRadius
        address: root.model.Path

        Rectangle {
            anchors.fill: parent
            visible: root.number > 0
            radius: Theme.smallRadius
            color: Theme.tint
            border.width: Math.max(2, Math.round(8 * Design.u))
            border.color: root.markColor
        }
        ChoiceMark {
            visible: root.script.deleteMode || root.script.mostChosen > 0
            marked: root.number > 0
            number: root.script.deleteMode || root.script.mostChosen === 1 ? 0 : root.number
            markColor: root.markColor
        }
    }
    FocusRing { radius: Theme.smallRadius }
}
