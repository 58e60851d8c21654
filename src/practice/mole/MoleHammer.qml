import QtQuick
import Practice

// A hammer that comes down on the point at which this item lies, and bounces off.
Item {
    id: root
    property real age: 0 // of the swing, 0 to 1
    property real size: 300
    readonly property real down: 0.18 // the age at which it lands

    MoleProp { // it turns about the end of its handle, half its length from its middle
        x: root.size * (0.76 - 0.5 * Math.cos(turn * Math.PI / 180)) - width / 2
        y: root.size * (-0.33 - 0.5 * Math.sin(turn * Math.PI / 180)) - height / 2
        width: Math.round(1.25 * root.size)
        height: width
        shape: MoleProp.Hammer
        turn: root.age < root.down ? 50 - 58 * root.age / root.down : -8 + 40 * Math.pow(root.age - root.down, 2)
        opacity: Math.min(1, 5 * (1 - root.age))
    }
}
