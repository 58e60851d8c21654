import QtQuick
import Engine

// A line icon in any colour: `Icon { name: "music"; size: 96 * Design.u; color: Theme.accent }`.
// Names are those of the Lucide family (lucide.dev/icons, or assets/embedded/lucide.json).
Text {
    property string name
    property real size: Theme.icon

    width: Math.round(size)
    height: Math.round(size)
    text: Widgets.glyph(name)
    textFormat: Text.PlainText
    color: Theme.ink
    font.family: Widgets.iconFont
    font.pixelSize: Math.max(1, Math.round(size))
}
