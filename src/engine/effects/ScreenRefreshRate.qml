import QtQuick

// While it runs, frames come as fast as the display shows them (120 a second where it can), also when nothing moves.
// Qt sets no lower limit of its own. `frameRate` is what is reached.
FrameAnimation {
    readonly property int frameRate: smoothFrameTime > 0 ? Math.round(1 / smoothFrameTime) : 0

    running: true
}
