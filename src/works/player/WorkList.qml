import QtQuick
import Lists

// The list below a work's video, whose `heading` scrolls away with the rows. The heading is an item and not the view's
// `header`, which Qt 6.4 can't make in a file with bound components.
PagedRows {
    id: root
    required property Item heading
    readonly property real headingHeight: heading.height
    property bool wasMoved: false

    function fitHeading() {
        if (!headerItem)
            return
        heading.parent = headerItem
        headerItem.height = headingHeight
        if (!wasMoved) // a header grows upwards, out of sight
            positionViewAtBeginning()
    }

    clip: true
    tips: PullTips { pullDown: false }
    header: Item {}
    onHeaderItemChanged: fitHeading()
    onHeadingHeightChanged: fitHeading()
    onMovementStarted: wasMoved = true
}
