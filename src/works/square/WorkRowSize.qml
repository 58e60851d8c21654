pragma Singleton
import QtQuick
import Engine

// The measures of a WorkRow, for the row itself and for the cells of a grid.
QtObject {
    function coverHeightFor(width: real): int { return Math.round(width * 9 / 16) }
    function heightFor(width: real): int { return coverHeightFor(width) + Math.round(176 * Design.u) }
}
