import QtQuick
import Engine

// A column of fields and cards within the page's margins, which scrolls when it is too long. Give it a place.
Flickable {
    id: root
    property bool locked: false // it scrolls, but takes no input
    readonly property real innerWidth: column.width
    property alias sendButton: room.form // comes into sight above the soft keyboard, as far as the field stays there
    /// For the lower margin of a button below the form: it stands on the soft keyboard, unless the field needs that room.
    readonly property real buttonLift: {
        if (!room.typing)
            return 0
        const lift = SoftKeyboard.overlap(parent, parent.height)
        const left = parent.height - lift - y - Theme.gap - Theme.touch - Theme.pagePadding
        return left > Math.max(room.typing.height, 2 * Theme.touch) ? lift : 0
    }
    default property alias content: column.data

    clip: true
    contentHeight: column.height
    // With the soft keyboard up, both ends can still be scrolled into sight. What is scrolled beyond these margins is put
    // back at any time: so a short form fills the height, and the lower end counts from where the form is going to be.
    topMargin: room.lift
    bottomMargin: Math.max(height - contentHeight, SoftKeyboard.area.height > 0 ? SoftKeyboard.overlap(root, height) + Theme.bigGap - room.aim : 0)
    boundsBehavior: Flickable.StopAtBounds
    KeyboardRoom {
        id: room
        view: root
        width: parent.width
        height: column.height
        Column {
            id: column
            x: Theme.pagePadding
            width: parent.width - 2 * x
            topPadding: Theme.smallGap
            spacing: Theme.gap
            enabled: !root.locked
        }
    }
}
