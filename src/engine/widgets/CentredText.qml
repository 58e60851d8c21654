import QtQuick
import Engine

// A few centred lines, at most `room` wide. Two lines part after a comma or full stop where they can, three are about
// equally long: no last line of one character. From four lines on it is read better from a straight left edge, and
// gets one. Stands in the middle of its parent.
Label {
    id: root
    property real room: parent ? parent.width : 0
    // Measured beside the text: what its own implicitWidth decides would change it while it lays itself out.
    readonly property var lengths: {
        const font = metrics.font // anew when it changes
        return text.split("\n").map(line => metrics.advanceWidth(line))
    }
    readonly property int rows: lengths.reduce((sum, length) => sum + Math.max(1, Math.ceil(length / Math.max(1, room))), 0)
    readonly property real best: {
        const whole = Math.max(...lengths)
        if (whole <= room || lengths.length > 1)
            return whole
        for (let i = 1; rows === 2 && i < text.length; ++i) {
            const first = "，。；：！？".includes(text[i - 1]) ? metrics.advanceWidth(text.slice(0, i)) : 0
            if (first >= whole / 2 && first <= room)
                return first
        }
        return rows > 3 ? room : whole / rows + 1.3 * font.pixelSize
    }

    x: parent ? Math.round((parent.width - width) / 2) : 0
    width: Math.ceil(Math.min(room, best + 0.2 * font.pixelSize))
    horizontalAlignment: rows > 3 ? Text.AlignLeft : Text.AlignHCenter
    wrapMode: Text.Wrap

    FontMetrics { id: metrics; font: root.font }
}
