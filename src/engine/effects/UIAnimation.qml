import QtQuick
import Engine

// Enlarges the item in which it is declared while the pointer is over it. An item whose `scale` isn't 1 is taken to be
// scaled for a landscape scene, by the screen's height over 1688, and zooms from there.
HoverHandler {
    property real zoomSize: 1.2
    property real oldZoomSize: 1
    property bool scalingState: false

    onHoveredChanged: {
        if (hovered && parent.scale === 1)
            scalingState = true
        parent.scale = (hovered ? zoomSize : oldZoomSize) * (scalingState ? 1 : Design.height / 1688)
    }
}
