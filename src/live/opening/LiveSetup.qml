pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Live

// Around the own picture before a class: its information, beauty, the piano, and the button that begins it.
Item {
    id: root
    required property LliveBroadcasting room
    required property Item picture
    property bool showsBeauty: false
    readonly property int side: Math.max(Theme.pagePadding, (width - picture.height * 4 / 3) / 2)

    LiveOpening { id: script; onReady: ownRoom => root.room.begin(ownRoom) }

    PageHeader {
        y: Math.round((root.picture.y - height) / 2)
        title: "开始直播"
        color: Stage.ink
        onBack: root.room.OnQuitClick()
    }
    Item {
        anchors { fill: parent; leftMargin: root.side; rightMargin: root.side; bottomMargin: Theme.pagePadding
                  topMargin: root.picture.y + root.picture.height + Theme.pagePadding }

        Item {
            anchors.fill: parent
            visible: !root.showsBeauty

            PressArea {
                id: summary
                width: parent.width
                height: cover.height + 2 * Theme.gap
                radius: 1.5 * Theme.radius
                tint: Stage.glass
                busy: script.opening
                onClicked: information.open()

                Rectangle { anchors.fill: parent; radius: summary.radius; color: Stage.glass }
                LiveCover {
                    id: cover
                    x: Theme.gap
                    y: Theme.gap
                    width: Math.round(320 * Design.u)
                    height: Math.round(width * 3 / 4)
                    radius: Theme.smallRadius
                    address: script.cover
                    anchorId: script.anchorId
                }
                Column {
                    anchors { left: cover.right; right: pencil.left; margins: Theme.gap; verticalCenter: parent.verticalCenter }
                    spacing: Math.round(8 * Design.u)
                    Label { text: "直播信息"; font.pixelSize: Theme.tiny; color: Stage.inkSoft }
                    Label {
                        width: parent.width
                        text: script.title.trim() || (script.loading ? Texts.loading : "填写标题、话题和封面")
                        strong: true
                        color: Stage.ink
                    }
                    Label { visible: text !== ""; text: script.topics.label; font.pixelSize: Theme.small; color: Stage.name }
                }
                Icon {
                    id: pencil
                    anchors { right: parent.right; rightMargin: Theme.gap; verticalCenter: parent.verticalCenter }
                    name: "pencil-line"
                    size: 56 * Design.u
                    color: Stage.inkSoft
                }
            }
            Row {
                readonly property bool isBeside: root.picture.x > 0
                anchors.horizontalCenter: parent.horizontalCenter
                anchors.horizontalCenterOffset: isBeside ? Math.round((parent.width + root.side) / 2) : 0
                y: Math.round(isBeside ? parent.height - height : (summary.height + hint.y - height) / 2)
                spacing: Theme.bigGap
                StageTool { icon: "sparkles"; text: "美颜"; onClicked: root.showsBeauty = true }
                StageTool { icon: "switch-camera"; text: "切换摄像头"; onClicked: root.room.session.OnSwitchCamera() }
                PianoTool { onClicked: root.room.Onpiano() }
            }
            Label {
                id: hint
                anchors { bottom: begin.top; bottomMargin: Theme.gap }
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: script.uploading ? "封面上传中…" : script.needsInformation ? "先填写直播信息，就可以开播"
                    : "开播后，大家都能看到你的画面、听到你的琴声"
                font.pixelSize: Theme.tiny
                color: script.needsInformation ? Stage.warn : Stage.inkSoft
            }
            PushButton {
                id: begin
                anchors.bottom: parent.bottom
                width: parent.width
                icon: "radio"
                text: "开启直播"
                busy: script.opening || script.uploading
                onClicked: script.OnTurnOnLiveBroadcastButton()
            }
        }
        Repeater {
            model: root.showsBeauty ? 1 : 0
            BeautyPanel {
                anchors.fill: parent
                onDone: root.showsBeauty = false
            }
        }
    }
    BoxOnDemand { id: information; LiveInformation { opening: script } }
}
