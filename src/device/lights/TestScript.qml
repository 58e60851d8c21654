import QtQuick
import Device

// Gives the colour picker the colour that it starts with.
QtObject {
    required property SelectColorPanel selectColorPanel
    property color initColor: "red"

    Component.onCompleted: selectColorPanel.SetValueByColor(initColor)
}
