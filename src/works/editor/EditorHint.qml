import QtQuick
import Engine
import Works

// What to do with the active tool, and the buttons that end it.
Rectangle {
    id: root
    required property Game5Uimanger editor

    readonly property EditTools tools: editor.tools
    readonly property bool confirms: tools.toolState === EditTools.Cut || tools.toolState === EditTools.Shift
                                     || tools.toolState === EditTools.PedalLength

    visible: tools.hint !== ""
    width: row.width + Theme.pagePadding + (confirms ? Theme.smallGap : Theme.pagePadding)
    height: row.height + 2 * Theme.smallGap
    radius: height / 2
    color: Theme.card

    Row {
        id: row
        x: Theme.pagePadding
        y: Theme.smallGap
        spacing: Theme.gap
        Label {
            anchors.verticalCenter: parent.verticalCenter
            text: root.tools.hint
            font.pixelSize: Theme.small
            color: Theme.inkSoft
        }
        PushButton {
            visible: root.tools.toolState === EditTools.Cut
            small: true
            enabled: root.tools.hasStretch
            text: "剪掉"
            onClicked: root.tools.montageSure()
        }
        PushButton {
            visible: root.tools.toolState === EditTools.Shift
            small: true
            text: "完成"
            onClicked: root.tools.ToolClick(EditTools.Shift)
        }
        PushButton {
            visible: root.tools.toolState === EditTools.PedalLength
            small: true
            kind: "plain"
            text: "取消"
            onClicked: root.tools.destoryFootboar()
        }
        PushButton {
            visible: root.tools.toolState === EditTools.PedalLength
            small: true
            text: "完成"
            onClicked: root.tools.footboardChengerSure()
        }
    }
}
