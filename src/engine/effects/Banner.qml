pragma ComponentBehavior: Bound
import QtQuick
import Engine

// Shows its three children in turn, with a dot for each; they fill it with `anchors.fill: parent`. A swipe chooses the
// direction of the next slide and moves nothing by itself.
Item {
    id: root
    default property list<Item> items
    property alias automatic: script.automatic
    readonly property alias current: script.current

    implicitHeight: Math.round(360 * Design.u)
    clip: true

    data: [
        TextSlide {
            id: script
            onSlid: (from, direction) => {
                slide.leaving = from
                slide.direction = direction
                move.restart()
            }
        },
        QtObject {
            id: slide
            property int leaving: -1
            property int direction: -1
            property real done: 1
        },
        NumberAnimation { id: move; target: slide; property: "done"; from: 0; to: 1; duration: 2 * Theme.slide; easing.type: Easing.InOutCubic },
        PointHandler {
            onPointChanged: if (active && point.position.x !== point.pressPosition.x) script.swiped(point.position.x - point.pressPosition.x)
        },
        Repeater {
            model: Math.min(3, root.items.length)
            Item {
                id: place
                required property int index
                readonly property bool coming: index === root.current
                width: root.width
                height: root.height
                x: Math.round(slide.direction * (slide.done - (coming ? 1 : 0)) * width)
                visible: coming || (index === slide.leaving && slide.done < 1)
                Component.onCompleted: root.items[index].parent = place
            }
        },
        Row {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Theme.smallGap }
            spacing: Theme.smallGap
            Repeater {
                model: 3
                Rectangle {
                    required property int index
                    width: Math.round(16 * Design.u)
                    height: width
                    radius: width / 2
                    color: index === root.current ? Theme.accent : Theme.inkOff
                }
            }
        }
    ]
}
