import QtQuick
import Engine
import Works
import Live

// The panel in which a class gets its title, topic and cover.
BottomPanel {
    id: root
    required property LiveOpening opening

    title: "直播信息"
    closeText: "完成"
    onIsOpenChanged: isOpen ? opening.OnLiveBroadcastInformation() : opening.OnCloesLiveBroadcastInformation()

    Item {
        width: parent.width
        height: cover.height + Theme.smallGap + Theme.gap

        KeyboardLift { field: titleField; panels: [root] }
        TopicPanel { id: topics; choice: root.opening.topics }
        LiveCover {
            id: cover
            anchors.horizontalCenter: parent.horizontalCenter
            y: Theme.smallGap
            width: Math.round(600 * Design.u)
            height: Math.round(width * 3 / 4)
            address: root.opening.cover
            anchorId: root.opening.anchorId
            LiveTag {
                anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Math.round(24 * Design.u) }
                icon: "image-plus"
                text: root.opening.uploading ? "上传中…" : root.opening.cover === "" ? "添加封面" : "更换封面"
            }
            PressArea {
                anchors.fill: parent
                radius: cover.radius
                Accessible.role: Accessible.Button
                Accessible.name: "封面"
                onClicked: root.opening.OnLiveMessCoveringClick()
            }
        }
    }
    InputField {
        id: titleField
        width: parent.width
        placeholder: "给这堂课起个标题"
        maximumLength: 30
        text: root.opening.title
        onEdited: root.opening.title = text
        onSubmitted: root.close()
    }
    Item { width: 1; height: Theme.smallGap }
    ListRow {
        width: parent.width
        inset: Theme.smallGap
        icon: "hash"
        title: "选择话题"
        detail: root.opening.topics.label
        chevron: true
        line: false
        onClicked: topics.open()
    }
}
