pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Social

// What the two report forms look like: reasons, a description and screenshots.
Page {
    id: page
    required property ReportContentForm script
    property alias title: header.title

    Connections {
        target: page.script
        function onFinished() { page.close() }
    }

    PageHeader { id: header; onBack: page.script.Oncloes() }
    ScrolledForm {
        id: form
        anchors { top: header.bottom; left: parent.left; right: parent.right; bottom: submit.top; bottomMargin: Theme.gap }
        locked: page.script.submitting

        Label { text: "举报原因"; strong: true }
        Grid {
            columns: 3
            columnSpacing: Theme.smallGap
            rowSpacing: Math.max(columnSpacing, Theme.touch - 100 * Design.u) // each row has the height of a finger
            Repeater {
                model: page.script.reasons
                PushButton {
                    required property int index
                    required property string modelData
                    width: Math.floor((form.innerWidth - 2 * Theme.smallGap) / 3)
                    small: true
                    kind: index === page.script.chosen ? "accent" : "plain"
                    text: modelData
                    onClicked: page.script.OnTopicSelection(index)
                }
            }
        }
        Label { text: "举报描述"; strong: true; topPadding: Theme.gap }
        InputArea {
            width: parent.width
            placeholder: "请说明发生了什么，方便我们核实"
            maximumLength: 500
            text: page.script.description
            onEdited: page.script.description = text
        }
        Label { text: "截图（最多5张）"; strong: true }
        Grid {
            id: shots
            readonly property int side: Math.min((form.innerWidth - 2 * spacing) / 3, 400 * Design.u)
            columns: 3
            spacing: Theme.smallGap
            Repeater {
                model: page.script.screenshots
                Picture {
                    id: shot
                    required property int index
                    required property string picture
                    required property string serverPath
                    width: shots.side
                    height: width
                    radius: Theme.smallRadius
                    address: picture
                    Rectangle {
                        anchors.fill: parent
                        visible: shot.serverPath === ""
                        radius: Theme.smallRadius
                        color: Qt.alpha(Theme.card, 0.7)
                        Spinner { anchors.centerIn: parent }
                    }
                    Rectangle {
                        anchors.centerIn: remove
                        width: Math.round(68 * Design.u)
                        height: width
                        radius: width / 2
                        color: Theme.shade
                    }
                    IconButton {
                        id: remove
                        anchors { right: parent.right; top: parent.top; margins: -12 * Design.u }
                        icon: "x"
                        hint: "移除截图"
                        size: 44 * Design.u
                        color: Theme.nightInk
                        onClicked: page.script.removeScreenshot(shot.index)
                    }
                }
            }
            Card {
                objectName: "添加截图"
                width: shots.side
                height: width
                padding: 0
                radius: Theme.smallRadius
                pressable: true
                onClicked: page.script.OnScreenshots()
                Icon { anchors.centerIn: parent; name: "image-plus"; size: 96 * Design.u; color: Theme.inkFaint }
            }
        }
    }
    PushButton {
        id: submit
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding; bottomMargin: Theme.pagePadding + form.buttonLift }
        busy: page.script.submitting
        text: "提交"
        onClicked: page.script.OnSumbitData()
    }
}
