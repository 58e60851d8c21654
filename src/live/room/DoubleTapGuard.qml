import QtQuick

// For a button that gives its place to another one: after start(), the second half of a double tap meets nothing.
// Declare it last in its parent, which it covers.
MouseArea {
    function start() { moment.restart() }

    anchors.fill: parent
    visible: moment.running

    Timer { id: moment; interval: 300 }
}
