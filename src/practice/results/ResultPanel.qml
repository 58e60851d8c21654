pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// The end of a run, over the staff: the grade, its three scores, and what can be done next.
Rectangle {
    id: root
    required property RunResult result
    signal again()
    signal particulars()

    readonly property color tone: !result.isGraded ? Theme.accent : [Theme.accent, Theme.good, Theme.inkSoft][result.picture]

    // Closer on a small phone, where two reasons leave less room.
    readonly property real gap: Math.min(Theme.bigGap, (height - grades.height - buttons.height - (remark.visible ? remark.height : 0)) / 5)

    color: Qt.rgba(Theme.paper.r, Theme.paper.g, Theme.paper.b, 0.82)

    MouseArea { anchors.fill: parent }
    Card {
        anchors.centerIn: parent
        width: Math.min(parent.width - 2 * Theme.pagePadding, (root.result.isGraded ? 2200 : 900) * Design.u)
        height: column.height + 2 * padding
        padding: root.gap
        radius: 1.5 * Theme.radius

        Column {
            id: column
            width: parent.width
            spacing: root.gap

            Row {
                id: grades
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 1.5 * Theme.bigGap

                Rectangle {
                    id: medal
                    width: Math.round(520 * Design.u)
                    height: width
                    radius: width / 2
                    color: Qt.rgba(root.tone.r, root.tone.g, root.tone.b, 0.1)

                    Column {
                        anchors.centerIn: parent
                        Icon {
                            anchors.horizontalCenter: parent.horizontalCenter
                            name: root.result.isGraded ? ["trophy", "thumbs-up", "sprout"][root.result.picture] : "music"
                            size: 110 * Design.u
                            color: root.tone
                        }
                        Label {
                            anchors.horizontalCenter: parent.horizontalCenter
                            text: root.result.isGraded ? root.result.letter : "播放结束"
                            font.pixelSize: root.result.isGraded ? 190 * Design.u : Theme.title
                            strong: true
                            color: root.tone
                        }
                    }
                }
                Column {
                    id: bars
                    visible: root.result.isGraded
                    anchors.verticalCenter: parent.verticalCenter
                    width: column.width - medal.width - parent.spacing

                    Repeater {
                        model: ["力度", "节奏", "时值"]
                        ScoreBar {
                            required property int index
                            required property string modelData
                            width: bars.width
                            name: modelData
                            value: root.result.barValues[index]
                            score: root.result.barLabels[index]
                            fill: root.tone
                        }
                    }
                }
            }
            Label {
                id: remark
                width: parent.width
                visible: text !== ""
                text: root.result.remark
                wrapMode: Text.Wrap
                horizontalAlignment: Text.AlignHCenter
                color: Theme.inkSoft
                font.pixelSize: Theme.small
            }
            Row {
                id: buttons
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: root.result.saving === RunResult.Saved ? Theme.smallGap : Theme.gap // then there are five

                PushButton {
                    kind: root.result.isGraded && root.result.saving !== RunResult.Saved ? "plain" : "accent"
                    icon: "rotate-ccw"
                    text: root.result.isGraded ? "再练一次" : "回到开头"
                    onClicked: root.again()
                }
                PushButton {
                    visible: root.result.isGraded
                    kind: "plain"
                    icon: "eye"
                    text: "查看详情"
                    onClicked: root.particulars()
                }
                PushButton {
                    visible: root.result.saving === RunResult.Saved
                    enabled: root.result.pictures.count > 0
                    kind: "plain"
                    icon: "images"
                    text: "查看图片"
                    onClicked: root.result.pictures.lookPicture()
                }
                PushButton {
                    visible: root.result.isGraded
                    kind: "plain"
                    icon: "send"
                    text: "交作业"
                    onClicked: root.result.UpReportToTecher()
                }
                PushButton {
                    visible: root.result.isGraded
                    enabled: root.result.saving !== RunResult.Saved
                    busy: root.result.saving === RunResult.Busy
                    icon: enabled ? "save" : "check"
                    text: enabled ? "保存成绩" : "已保存"
                    onClicked: root.result.UpReport()
                }
            }
        }
    }
}
