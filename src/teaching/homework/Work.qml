import QtQuick
import Engine
import Teaching

// An open homework.
WorkCard {
    id: root
    required property var record // a WorkData, whose field `model` hides the usual one

    row: Singpractices { id: script; work: root.record }
    noteHeading: "附言："
    PushButton { small: true; kind: "plain"; text: "详情"; onClicked: script.DetailPage() }
    PushButton { small: true; text: "开始练习"; onClicked: script.OnStartPracticeClick() }
}
