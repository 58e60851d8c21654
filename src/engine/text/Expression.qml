import QtQuick
import Engine

// The button of one emoji: a click appends "[#name]" to the text of `field`, wherever its caret stands.
PressArea {
    id: root
    property string name
    property InputField field
    readonly property string key: "[#" + name + "]"

    objectName: key
    implicitWidth: Theme.touch
    implicitHeight: Theme.touch
    radius: Theme.radius
    activeFocusOnTab: false
    Accessible.role: Accessible.Button
    Accessible.name: name
    repeats: true
    onClicked: if (field && field.text.length + key.length <= field.maximumLength) field.edit(field.text + key)

    Label {
        anchors.centerIn: parent
        text: EmojiData.ParserText(root.key)
        font.pixelSize: 76 * Design.u
    }
}
