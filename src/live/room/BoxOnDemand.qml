import QtQuick
import Engine

// Makes the box or panel declared in it only at the first open(), so that its page opens sooner.
Repeater {
    function open() {
        model = 1
        const box = itemAt(0) as Modal
        box.isOpen = true
    }

    model: 0
}
