import QtQuick
import Engine

// A Label with more room between its letters (`spacing_x`) and its lines (`spacing_y`), in pixels.
Label {
    id: root
    property real spacing_x: 0
    property real spacing_y: 0

    font.letterSpacing: spacing_x
    lineHeightMode: Text.FixedHeight
    lineHeight: Math.ceil(metrics.height) + spacing_y

    FontMetrics { id: metrics; font: root.font }
}
