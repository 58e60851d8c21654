import QtQuick
import Engine

// The title of a tab's page.
Label {
    x: Theme.pagePadding
    y: Theme.bigGap
    font.pixelSize: Theme.title
    strong: true
}
