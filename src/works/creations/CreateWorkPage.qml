import QtQuick
import Engine
import Works

// The way to a new work: what recording is about, the topics, and the button into the editor.
Page {
    id: page

    RecordVideoWorks { id: script }

    PageHeader { id: header; title: "录制作品"; onBack: page.close() }
    ScrolledForm {
        anchors { top: header.bottom; left: parent.left; right: parent.right; bottom: create.top; bottomMargin: Theme.gap }

        RollSketch { width: parent.width; height: Math.round(Math.min(width * 0.72, page.height * 0.32)) }
        Label { topPadding: Theme.smallGap; text: "把这一次演奏留下来"; font.pixelSize: Theme.title; strong: true }
        Label {
            width: parent.width
            bottomPadding: Theme.gap
            text: "每个琴键和踏板都会被记下，\n钢琴可以照原样再弹一遍。"
            wrapMode: Text.Wrap
            color: Theme.inkSoft
        }
        Card {
            width: parent.width
            padding: 0
            Column {
                width: parent.width
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    icon: "hash"
                    title: "参与话题"
                    detail: script.topics.label
                    chevron: true
                    onClicked: topics.open()
                }
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    icon: "info"
                    title: "作品信息"
                    chevron: true
                    line: false
                    onClicked: information.open()
                }
            }
        }
    }
    PushButton {
        id: create
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding }
        icon: "video"
        text: "开始创作"
        onClicked: script.AddCreation()
    }

    TopicPanel { id: topics; choice: script.topics }
    BottomPanel {
        id: information
        title: "作品信息"
        closeText: "知道了"
        component Fact: ListRow { width: parent.width; inset: 0; busy: true; activeFocusOnTab: false }
        Fact { icon: "video"; title: "带视频"; note: "一次录完，可以发布到广场" }
        Fact { icon: "scissors"; title: "不带视频"; note: "可以分几次录，再剪切、插入和移动" }
        Fact { icon: "save"; title: "标题和封面"; note: "在保存作品时填写" }
        Fact { icon: "folder"; title: "草稿"; note: "保存在“我的创作”里，长按即可发布"; line: false }
    }
}
