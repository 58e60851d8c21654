import QtQuick
import Engine
import Device
import Shell
import Teaching

Page {
    id: page
    readonly property PracticeSession session: script.session
    readonly property var heading: session ? session.heading : ({})
    readonly property bool teacher: session !== null && session.teacher
    readonly property bool running: session !== null && session.running
    readonly property string timedown: session ? session.timedown : ""
    readonly property bool deaf: running && !teacher && !session.listening

    RoomDetil { id: script }
    BackHandler { enabled: page.isOpen; onBack: script.OnReturnClick() }

    PageHeader {
        id: header
        title: "练习房"
        onBack: script.OnReturnClick()
        PianoButton { look: EditorPages.SongLook }
    }
    Flickable {
        anchors { top: header.bottom; bottom: buttons.top; bottomMargin: Theme.gap }
        width: parent.width
        contentHeight: column.height + 2 * Theme.pagePadding
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        Column {
            id: column
            x: buttons.x
            y: Theme.pagePadding
            width: buttons.width
            spacing: Theme.gap
            RoomCover { width: parent.width; cover: page.heading.cover ?? "" }
            Column {
                width: parent.width
                spacing: Theme.smallGap
                Label {
                    width: parent.width
                    text: page.heading.title ?? ""
                    font.pixelSize: Theme.title
                    strong: true
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                }
                RoomHours { text: page.heading.window ?? "" }
            }
            Card {
                width: parent.width
                padding: 0
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    line: false
                    activeFocusOnTab: false
                    icon: page.timedown !== "" || !page.running ? "alarm-clock" : page.teacher ? "headphones"
                        : page.deaf ? "unplug" : "audio-lines"
                    color: page.timedown !== "" ? Theme.bad : page.deaf ? Theme.warn : Theme.ink
                    title: page.timedown !== "" ? page.timedown : !page.running ? "练习时间已结束"
                         : page.teacher ? "练习房开放中" : page.deaf ? "正在等待钢琴" : "正在记录你的练习"
                    note: page.teacher ? "选一位学生，在你的钢琴上听练习" : !page.running ? ""
                        : page.deaf ? "钢琴连上后会自动继续记录"
                        : page.session.behind ? "暂时无法上传，弹奏已保存，稍后自动重试" : "直接弹奏，或到曲库选一首曲子"
                }
            }
            Label { width: parent.width; text: page.heading.profile ?? ""; color: Theme.inkSoft; wrapMode: Text.Wrap }
        }
    }
    Row {
        id: buttons
        readonly property real share: page.teacher ? width : (width - spacing) / 2
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Theme.pagePadding }
        width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
        spacing: Theme.gap
        PushButton {
            width: buttons.share
            kind: page.teacher ? "accent" : "plain"
            icon: "users"
            text: page.teacher ? "查看学生练习" : "房间成员"
            onClicked: script.OnDetailClick()
        }
        PushButton { visible: !page.teacher; width: buttons.share; icon: "library"; text: "去曲库练习"; onClicked: EditorPages.RoomShow() }
    }
}
