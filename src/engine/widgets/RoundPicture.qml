import QtQuick
import Engine

// The picture of a person: round, `size` wide, a figure until it is there.
Picture {
    property real size: 132 * Design.u

    width: Math.round(size)
    height: width
    radius: width / 2
    placeholder: "user-round"
}
