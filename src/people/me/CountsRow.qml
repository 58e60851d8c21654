pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account

// A user's follows, fans and likes, side by side.
Row {
    id: root
    required property FollowCounts counts

    spacing: Theme.bigGap

    Repeater {
        model: [{name: "follows", label: "关注"}, {name: "fans", label: "粉丝"}, {name: "likes", label: "点赞"}]
        Item {
            id: count
            required property var modelData
            width: word.x + word.width
            height: number.height
            Label {
                id: number
                objectName: count.modelData.name
                text: !root.counts || root.counts.awaited ? "–" : root.counts[count.modelData.name]
                font.pixelSize: Theme.heading
                strong: true
            }
            Label {
                id: word
                anchors { left: number.right; leftMargin: Theme.smallGap; baseline: number.baseline }
                text: count.modelData.label
                color: Theme.inkSoft
                font.pixelSize: Theme.small
            }
        }
    }
}
