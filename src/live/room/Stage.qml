pragma Singleton
import QtQuick
import Engine

// The colours of a class, which is dark so that the picture is the brightest thing on the page.
QtObject {
    readonly property color ground: "#1b1715"
    readonly property color groundHigh: "#2f2622" // behind the picture
    readonly property color glass: "#1afaf6ee"    // buttons and pills
    readonly property color glassPressed: "#40faf6ee"
    readonly property color ink: Theme.nightInk
    readonly property color inkSoft: "#b9ada0"
    readonly property color name: "#e9b98f"
    readonly property color heart: "#ff7d6e"
    readonly property color good: "#7fd19c"
    readonly property color warn: "#f2b45c"
    readonly property color bad: "#ff7d6e"
}
