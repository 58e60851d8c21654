import QtQuick
import Engine
import Teaching

// The position of a replay. It stands still during a drag and plays on after it.
ValueSlider {
    required property Practice_Room replay

    objectName: "replaySlider"
    to: replay.lengthMs
    value: replay.positionMs
    onMoved: value => replay.seek(value)
    onPointerDown: value => replay.OnSliderClick(value)
    onDragStart: value => replay.OnSliderBeginDrag(value)
    onDragStop: value => replay.OnSliderEndDrag(value)
}
