import QtQuick
import Engine
import Practice

// The controls of the staff play screen, in one line so that the music has the rest of the height.
Rectangle {
    id: root
    required property UIManger script
    signal settingsAsked()

    readonly property bool hasStaff: script.phase !== UIManger.Building
    readonly property bool isLooking: script.phase === UIManger.Particulars
    readonly property bool isWide: width > 3200 * Design.u
    readonly property bool isNarrow: width < 2300 * Design.u // a small phone: the title gets what the controls can spare

    height: Theme.touch + Math.round(28 * Design.u)
    color: Theme.paper

    IconButton {
        id: back
        x: root.isNarrow ? 0 : Theme.smallGap
        anchors.verticalCenter: parent.verticalCenter
        icon: "chevron-left"
        hint: "返回"
        onClicked: root.script.back()
    }
    Column {
        anchors.left: back.right
        anchors.right: controls.left
        anchors.rightMargin: Theme.smallGap
        anchors.verticalCenter: parent.verticalCenter

        Item {
            width: parent.width
            height: title.height
            Label {
                id: title
                width: parent.width - (hand.visible && !root.isNarrow ? hand.width : 0)
                text: root.script.builder.title
                font.pixelSize: root.isNarrow ? Theme.small : Theme.body
                wrapMode: root.isNarrow ? Text.Wrap : Text.NoWrap
                maximumLineCount: 2
                lineHeight: lineCount > 1 ? 0.8 : 1
                strong: true
                bottomPadding: 0
            }
            Label {
                id: hand
                visible: text !== ""
                x: root.isNarrow ? 0.3 * Theme.small : title.contentWidth
                y: root.isNarrow ? title.height : title.baselineOffset - baselineOffset // before the tempo, or behind the title
                leftPadding: 0.2 * title.font.pixelSize
                text: ["", "右手", "左手"][root.script.playedNotes.hands]
                font.pixelSize: Theme.small
                strong: true
                color: Theme.accent
            }
        }
        Label {
            visible: root.hasStaff
            width: parent.width
            leftPadding: 0.5 * title.font.pixelSize + (hand.visible && root.isNarrow ? hand.width + 0.3 * Theme.small : 0)
            text: (root.isNarrow ? "" : root.script.modeName + " · ") + "速度 " + root.script.BpmText
            font.pixelSize: Theme.tiny
            color: Theme.inkSoft
        }
    }
    Row {
        id: controls
        visible: root.hasStaff
        anchors.right: parent.right
        anchors.rightMargin: root.isNarrow ? 0 : Theme.gap
        anchors.verticalCenter: parent.verticalCenter
        spacing: root.isWide ? Theme.bigGap : root.isNarrow ? 0 : Theme.smallGap

        MemberTile {
            visible: !root.isLooking && !root.script.isReplay // a replayed run may be somebody else's
            member: root.script.member
            showsScores: root.isWide
            showsName: root.width > 2500 * Design.u
            onClicked: root.script.memberClick()
        }
        Row {
            spacing: root.isWide ? Theme.smallGap : 0
            rightPadding: root.isNarrow ? Theme.smallGap : 0 // behind the filled button
            IconButton {
                enabled: root.script.phase !== UIManger.Over
                repeats: true
                icon: "chevron-up"
                hint: "上一行"
                onClicked: root.script.upClick()
            }
            IconButton {
                enabled: root.script.phase !== UIManger.Over
                repeats: true
                icon: "chevron-down"
                hint: "下一行"
                onClicked: root.script.downClick()
            }
            IconButton {
                visible: !root.isLooking
                enabled: root.script.phase === UIManger.Paused
                icon: "repeat"
                hint: "循环"
                filled: root.script.isCirculation
                ground: Theme.accentSoft
                color: filled ? Theme.accent : Theme.ink
                onClicked: root.script.circulationClick()
            }
            IconButton {
                visible: !root.isLooking
                icon: "rotate-ccw"
                hint: "重新开始"
                onClicked: root.script.restart()
            }
            IconButton {
                visible: !root.isLooking
                width: root.isNarrow ? height : 1.5 * height
                focus: true
                icon: root.script.isStop ? "play" : "pause"
                hint: root.script.isStop ? "播放" : "暂停"
                filled: true
                ground: Theme.accent
                color: Theme.accentInk
                onClicked: root.script.stopClick()
            }
        }
        SegmentBar {
            visible: !root.isLooking && !root.script.isReplay
            width: Math.max((root.isWide ? 500 : 340) * Design.u, 2 * (Theme.touch + inset))
            choices: root.isWide ? ["手动弹奏", "自动弹奏"] : ["手动", "自动"]
            currentIndex: root.script.isZdPlay ? 1 : 0
            onChosen: index => root.script.ZDbuttomClick(index === 1)
        }
        Row {
            visible: !root.isLooking
            spacing: root.isWide ? Theme.smallGap : 0
            IconButton {
                icon: "piano"
                hint: "键盘"
                color: root.script.showsKeyboard ? Theme.accent : Theme.ink
                onClicked: root.script.TurnOffKeyboard()
            }
            IconButton {
                visible: !root.script.isReplay
                icon: "history"
                hint: "历史成绩"
                onClicked: root.script.oldResults.ShowGradeBg()
            }
            IconButton {
                icon: "sliders-horizontal"
                hint: "设置"
                onClicked: root.settingsAsked()
            }
        }
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: Theme.hairline
        color: Theme.line
    }
}
