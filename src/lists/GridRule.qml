import QtQuick
import Engine

// The measures of a grid that is designed by the size of its cells, on this screen: as many columns as fit into the
// screen's width. `GridRule { id: rule; cell: Qt.size(300, 300); gap: Qt.size(30, 30) }`, in design units.
QtObject {
    property size cell
    property size gap
    property size padding // at the sides; above and below

    readonly property real cellWidth: cell.width * Design.w * Design.h
    readonly property real cellHeight: cell.height * Design.w * Design.h
    readonly property real columnSpacing: gap.width * Design.w
    readonly property real rowSpacing: gap.height * Design.h
    readonly property int sidePadding: Math.trunc(padding.width * Design.w)
    readonly property int endPadding: Math.trunc(padding.height * Design.h)
    readonly property int columns: Math.max(1, Math.trunc(Design.width / Math.max(1, cellWidth + columnSpacing)))
}
