pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Teaching

// The form for a homework card: score practice or free practice.
Page {
    id: root

    component Heading: Label { topPadding: Theme.smallGap; color: Theme.inkSoft; font.pixelSize: Theme.small; strong: true }
    component ModeButton: PushButton {
        required property bool chosen
        width: Math.floor((parent.width - 2 * Theme.smallGap) / 3)
        small: true
        kind: chosen ? "accent" : "plain"
    }

    IssiueWork {
        id: script
        onWheelWanted: (year, month, day) => deadlineBox.show(year, month, day)
        onSongMissing: withoutSong.open()
    }
    PageHeader { id: header; title: "布置作业"; onBack: script.OnRetureClick() }
    SegmentBar {
        id: kinds
        anchors { top: header.bottom; left: parent.left; right: parent.right; leftMargin: Theme.pagePadding; rightMargin: Theme.pagePadding }
        choices: ["曲谱练习", "自由练习"]
        currentIndex: script.isFree ? 1 : 0
        onChosen: index => index === 0 ? script.OnSelectMusicClick() : script.OnSelectFreedomClick()
    }

    ScrolledForm {
        id: form
        anchors { left: parent.left; right: parent.right; top: kinds.bottom; bottom: send.top; topMargin: Theme.smallGap; bottomMargin: Theme.smallGap }
        Column {
            width: parent.width
            bottomPadding: Theme.gap
            spacing: Theme.smallGap

            Card {
                width: parent.width
                padding: 0
                Column {
                    width: parent.width
                    ListRow {
                        width: parent.width
                        visible: !script.isFree
                        inset: Theme.gap
                        icon: "music"
                        title: "曲目"
                        detail: script.songName || "选择曲目"
                        chevron: true
                        onClicked: script.OnSelectMusicNameClick()
                    }
                    ListRow {
                        width: parent.width
                        inset: Theme.gap
                        icon: "calendar"
                        title: "截止日期"
                        detail: script.deadline || "选择日期"
                        chevron: true
                        line: false
                        onClicked: script.OnSelectTimeClick()
                    }
                }
            }
            Column {
                width: parent.width
                visible: !script.isFree
                spacing: Theme.smallGap
                Heading { text: "练习模式（专业版）" }
                Row {
                    width: parent.width
                    spacing: Theme.smallGap
                    ModeButton { text: "跟弹"; chosen: script.practiceMode === text; onClicked: script.OnModeFollowClick() }
                    ModeButton { text: "自动"; chosen: script.practiceMode === text; onClicked: script.OnModeAutomaticClick() }
                    ModeButton { text: "自由"; chosen: script.practiceMode === text; onClicked: script.OnModeFreedomClick() }
                }
                Heading { text: "练习要求" }
                Card {
                    width: parent.width
                    Column {
                        width: parent.width
                        spacing: Theme.smallGap
                        RequirementRow { form: script; field: IssiueWork.Bpm; name: "速度"; unit: "BPM" }
                        RequirementRow { form: script; field: IssiueWork.Prtime; name: "练习时长"; unit: "秒" }
                        RequirementRow { form: script; field: IssiueWork.Rhythm; name: "节奏得分"; unit: "分" }
                        RequirementRow { form: script; field: IssiueWork.TimeValue; name: "时值得分"; unit: "分" }
                        RequirementRow { form: script; field: IssiueWork.Power; name: "力度得分"; unit: "分" }
                    }
                }
            }
            Heading { visible: script.isFree; text: "练习次数" }
            InputField {
                id: times
                width: parent.width
                visible: script.isFree
                kind: "whole"
                placeholder: "要练几次"
                text: script.texts[IssiueWork.PracticeNumber]
                onEdited: script.setText(IssiueWork.PracticeNumber, times.text)
                Label { text: "次"; rightPadding: Theme.gap; color: Theme.inkFaint; font.pixelSize: Theme.small }
            }
            Heading { text: "附言" }
            InputArea {
                id: postscript
                readonly property int field: script.isFree ? IssiueWork.PostscriptFree : IssiueWork.Postscript
                width: parent.width
                lines: 3
                maximumLength: 500
                placeholder: "想对学生说的话"
                text: script.texts[field]
                onEdited: script.setText(postscript.field, postscript.text)
            }
        }
    }
    PushButton {
        id: send
        anchors { left: kinds.left; right: kinds.right; bottom: parent.bottom; bottomMargin: Theme.pagePadding + form.buttonLift }
        text: "发布作业"
        onClicked: script.publish()
    }
    DeadlineBox { id: deadlineBox; isOpen: script.pickingTime; onConfirmed: script.confirmTime(); onCancelled: script.cancelTime() }
    PromptBox {
        id: withoutSong
        text: "还没有选曲目，仍要发布吗？"
        accept: "仍要发布"
        refuse: "返回"
        onAccepted: script.OnMusicPulishClick()
    }
}
