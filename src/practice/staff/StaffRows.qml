pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// Two rows of the song, with the loop range under them and the playhead on them.
Item {
    id: root
    required property UIManger script

    readonly property RowSwitcher rows: script.rows
    readonly property real space: script.sheet.space
    readonly property color highlight: "#276bae" // none of the colours that judge a note

    Binding { target: root.script.sheet; property: "pageSize"; value: Qt.size(root.width, root.height) }
    Binding { target: root.script.sheet; property: "largestSpace"; value: 40 * Design.u }
    Binding { target: root.rows; property: "labelPixels"; value: Theme.small }

    Repeater {
        model: root.rows.loopMasks
        Rectangle {
            required property var modelData
            x: modelData.x
            y: modelData.y - 1.5 * root.space
            width: modelData.width
            height: modelData.height + 3 * root.space
            radius: Theme.smallRadius
            color: Theme.accentSoft
        }
    }
    Rectangle {
        objectName: "playhead"
        visible: root.script.phase !== UIManger.Over && root.script.phase !== UIManger.Particulars
        x: root.rows.playheadX - width / 2
        y: root.rows.staves.y - root.space
        width: 2 * Math.round(root.space)
        height: root.rows.staves.height + 2 * root.space
        radius: 0.5 * root.space
        color: Qt.rgba(root.highlight.r, root.highlight.g, root.highlight.b, 0.24)

        Rectangle {
            // Not while it rests: at the start of a song it would sit on the tempo mark.
            visible: root.script.phase === UIManger.Running && !root.script.waitsForKeys
            anchors.horizontalCenter: parent.horizontalCenter
            y: 0.2 * root.space - height - root.script.ball.lift * root.space
            width: 2 * Math.round(0.55 * root.space)
            height: width
            radius: width / 2
            color: root.highlight
        }
    }
    Repeater {
        model: 2
        SheetRow {
            required property int index
            anchors.fill: root
            sheet: root.script.sheet
            row: index === 0 ? root.rows.upperRow : root.rows.lowerRow
        }
    }
    // The playhead follows a finger that rests or moves; one that only brushes the page loses nobody's place.
    MouseArea {
        property int row
        property real pressedX
        property bool isDrag
        anchors.fill: parent
        preventStealing: pressed && Math.abs(mouseX - pressedX) > Theme.gap // one that only rests leaves the buttons to the others
        pressAndHoldInterval: 500
        onPressed: mouse => {
            row = root.rows.rowAt(mouse.y)
            pressedX = mouse.x
            isDrag = false
        }
        onPressAndHold: isDrag = true
        onPositionChanged: mouse => {
            if (isDrag)
                root.script.dragTo(row, mouse.x)
            else
                isDrag = Math.abs(mouse.x - pressedX) > Theme.gap
        }
        onIsDragChanged: if (isDrag) root.script.dragTo(row, mouseX)
    }
    Repeater {
        model: root.rows.tempoLabels
        Label {
            required property var modelData
            x: modelData.rect.x
            y: modelData.rect.y + (modelData.rect.height - height) / 2
            width: modelData.rect.width
            text: modelData.text
            font.pixelSize: Theme.small
            color: root.highlight
        }
    }
}
