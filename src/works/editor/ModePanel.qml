pragma ComponentBehavior: Bound
import QtQuick
import Engine

// The first question about a new work: with video or without.
Rectangle {
    id: root
    signal chosen(bool withVideo)

    color: Theme.paperDeep

    Column {
        anchors.centerIn: parent
        spacing: Theme.bigGap
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "选择录制方式"
            font.pixelSize: Theme.title
            strong: true
        }
        Row {
            spacing: Theme.bigGap
            Repeater {
                model: [{ withVideo: true, icon: "video", name: "带视频录制", note: "同时录下画面和声音\n一次录完，音符不能修改" },
                        { withVideo: false, icon: "piano", name: "无视频录制", note: "只记录琴键和踏板\n可以多次录制，随意修改" }]
                Card {
                    id: card
                    required property var modelData
                    width: Math.round(880 * Design.u)
                    padding: Theme.bigGap
                    pressable: true
                    onClicked: root.chosen(modelData.withVideo)
                    Column {
                        width: parent.width
                        spacing: Theme.gap
                        Icon {
                            anchors.horizontalCenter: parent.horizontalCenter
                            name: card.modelData.icon
                            size: 180 * Design.u
                            color: Theme.accent
                        }
                        Label {
                            anchors.horizontalCenter: parent.horizontalCenter
                            text: card.modelData.name
                            font.pixelSize: Theme.heading
                            strong: true
                        }
                        Label {
                            width: parent.width
                            horizontalAlignment: Text.AlignHCenter
                            text: card.modelData.note
                            wrapMode: Text.Wrap
                            color: Theme.inkSoft
                        }
                    }
                }
            }
        }
    }
}
