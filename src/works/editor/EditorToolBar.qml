pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works

// The five tools, beside the roll. A second tap on the active one ends it.
Item {
    id: root
    required property EditTools tools

    width: Math.round(210 * Design.u)

    Column {
        id: column
        anchors.centerIn: parent
        spacing: Math.min(Theme.gap, root.height / 60)
        Repeater {
            model: [{ tool: EditTools.Cut, name: "剪切", icon: "scissors" },
                    { tool: EditTools.Insert, name: "插入", icon: "plus" },
                    { tool: EditTools.Move, name: "移动", icon: "move-horizontal" },
                    { tool: EditTools.Shift, name: "平移", icon: "arrow-right-from-line" },
                    { tool: EditTools.Select, name: "选择", icon: "mouse-pointer-2" }]
            Rectangle {
                id: button
                required property var modelData
                readonly property bool active: modelData.tool === (root.tools.toolState === EditTools.PedalLength ? EditTools.Insert
                                                                                                                  : root.tools.toolState)
                readonly property color ink: !enabled ? Theme.inkOff : active ? Theme.accent : Theme.ink
                width: root.width - 2 * Theme.smallGap
                height: Math.min(200 * Design.u, root.height / 5 - column.spacing)
                radius: Theme.radius
                color: active ? Theme.accentSoft : "transparent"
                Column {
                    anchors.centerIn: parent
                    spacing: Theme.smallGap / 2
                    Icon {
                        anchors.horizontalCenter: parent.horizontalCenter
                        name: button.modelData.icon
                        color: button.ink
                    }
                    Label {
                        text: button.modelData.name
                        color: button.ink
                        font.pixelSize: Theme.small
                    }
                }
                PressArea {
                    anchors.fill: parent
                    radius: button.radius
                    onClicked: root.tools.ToolClick(button.modelData.tool)
                }
            }
        }
    }
}
