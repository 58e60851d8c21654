import QtQuick
import Practice

// A hammer that comes down on the point at which this item lies, and bounces off.
Item {
    id: root
    property real age: 0 // of the swing, 0 to 1
    property real size: 300
    readonly property real down: 0.18 // the age at which it lands

    MoleProp {
        x: -0.24 * width
        y: -0.83 * height
        width: Math.round(root.size)
        height: width
        shape: MoleProp.Hammer
        transformOrigin: Item.Right
        rotation: root.age < root.down ? 50 - 58 * root.age / root.down : -8 + 40 * Math.pow(root.age - root.down, 2)
        opacity: Math.min(1, 5 * (1 - root.age))
    }
}
