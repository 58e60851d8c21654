import QtQuick
import Engine
import Live

// The state of the piano and of the relay in a class or a call: two pills for a dark ground, side by side or, with
// `columns: 1`, one above the other.
Grid {
    columns: 2
    spacing: Theme.smallGap

    component Pill: Rectangle {
        id: pill
        property alias text: label.text
        property int level

        width: label.x + Math.ceil(label.implicitWidth) + 26 * Design.u
        height: Math.round(64 * Theme.handUnit)
        radius: height / 2
        color: "#66000000"

        Rectangle {
            id: lamp
            x: 24 * Design.u
            anchors.verticalCenter: parent.verticalCenter
            width: Math.round(20 * Design.u)
            height: width
            radius: width / 2
            color: pill.level === SharingLamps.Up ? "#27ff00" : pill.level === SharingLamps.Waiting ? "#ff9347" : "#ff4747"
        }
        Label {
            id: label
            x: lamp.x + lamp.width + 14 * Design.u
            anchors.verticalCenter: parent.verticalCenter
            color: Theme.nightInk
            font.pixelSize: Theme.tiny
        }
    }

    SharingLamps { id: lamps }
    Pill { text: lamps.pianoText; level: lamps.pianoLevel }
    Pill { text: lamps.relayText; level: lamps.relayLevel }
}
