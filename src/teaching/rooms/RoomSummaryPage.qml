import QtQuick
import Engine
import Teaching

Page {
    id: page

    component Figure: Column {
        property alias value: number.text
        property alias name: caption.text
        spacing: Theme.smallGap
        Label { id: number; anchors.horizontalCenter: parent.horizontalCenter; font.pixelSize: 104 * Design.u; strong: true; color: Theme.accent }
        Label { id: caption; anchors.horizontalCenter: parent.horizontalCenter; font.pixelSize: Theme.small; color: Theme.inkSoft }
    }

    StudentRoomExit { id: script }

    PageHeader { id: header; title: "练习小结"; onBack: script.OnReturnClick() }
    Column {
        anchors { horizontalCenter: parent.horizontalCenter; top: header.bottom; topMargin: page.height * 0.12 }
        width: end.width
        spacing: Theme.gap
        RoundPicture { anchors.horizontalCenter: parent.horizontalCenter; size: 300 * Design.u; address: script.head }
        Label {
            width: parent.width
            bottomPadding: Theme.bigGap
            horizontalAlignment: Text.AlignHCenter
            text: script.userNickname
            font.pixelSize: Theme.heading
            strong: true
        }
        Card {
            width: parent.width
            padding: Theme.bigGap
            Row {
                width: parent.width
                Figure { width: parent.width / 2; value: script.praictiseTime; name: "练习时长" }
                Figure { width: parent.width / 2; value: script.practiseData; name: "弹奏音符" }
            }
        }
    }
    PushButton {
        id: end
        anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.bottom; bottomMargin: Theme.pagePadding }
        width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
        text: "结束练习"
        busy: script.saving
        onClicked: script.OnEndPractiseClick()
    }
}
