import QtQuick
import Engine
import Teaching

// All that a homework card says.
Page {
    id: root

    AccpetWorks { id: script }
    PageHeader { id: header; title: "作业详情"; onBack: script.OnReturnClick() }

    Flickable {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: action.top; bottomMargin: Theme.smallGap }
        contentHeight: card.height + 2 * Theme.gap
        boundsBehavior: Flickable.StopAtBounds
        clip: true
        Column {
            id: card
            x: Theme.pagePadding
            y: Theme.gap
            width: root.width - 2 * x
            spacing: Theme.gap

            Row {
                spacing: Theme.gap
                Picture {
                    id: picture
                    objectName: "homeworkPicture"
                    width: Math.round(280 * Design.u)
                    height: width
                    radius: script.hasSong ? Theme.radius : width / 2
                    address: script.hasSong ? script.texts.poster : script.texts.teacherFace
                    placeholder: script.hasSong ? "music" : "user"
                }
                Column {
                    anchors.verticalCenter: parent.verticalCenter
                    width: card.width - picture.width - Theme.gap
                    spacing: Theme.smallGap / 2
                    Label { text: script.kind; color: Theme.accent; font.pixelSize: Theme.tiny; strong: true }
                    Label { width: parent.width; text: script.texts.title; font.pixelSize: Theme.heading; strong: true; wrapMode: Text.Wrap; maximumLineCount: 3 }
                    Label { width: parent.width; text: script.texts.teacher; color: Theme.inkSoft; font.pixelSize: Theme.small }
                    Label { width: parent.width; text: script.texts.time; color: Theme.inkFaint; font.pixelSize: Theme.tiny }
                }
            }
            Card {
                width: parent.width
                padding: 0
                Column {
                    width: parent.width
                    Repeater {
                        model: script.terms
                        ListRow {
                            required property var modelData
                            width: parent.width
                            inset: Theme.gap
                            line: !Positioner.isLastItem
                            title: modelData.name
                            detail: modelData.value
                        }
                    }
                }
            }
            Card {
                width: parent.width
                visible: script.texts.note !== ""
                Column {
                    width: parent.width
                    spacing: Theme.smallGap
                    Label { text: "附言"; color: Theme.inkSoft; font.pixelSize: Theme.small; strong: true }
                    Label { width: parent.width; text: script.texts.note; wrapMode: Text.Wrap; lineHeight: 1.15 }
                }
            }
        }
    }
    PushButton {
        id: action
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding }
        kind: script.canStart ? "accent" : "plain"
        text: script.canStart ? "开始练习" : "知道了"
        onClicked: script.canStart ? script.OnStartPracticeClcik() : script.OnWorkTypeSumbit()
    }
}
