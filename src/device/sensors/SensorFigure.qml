import QtQuick
import Engine

// A large number under its name.
Column {
    id: root
    property string title
    property string value

    spacing: Theme.smallGap
    Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: root.title; font.pixelSize: Theme.small; color: Theme.inkSoft }
    Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: root.value; font.pixelSize: Theme.title; strong: true }
}
