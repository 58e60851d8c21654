pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Live

// The anchor's list of those who ask to link up.
BottomPanel {
    id: root
    required property Video_KAVUUI session
    readonly property bool taken: session?.Connect_ing ?? false

    title: "连线申请"
    closeText: "关闭"
    onTakenChanged: if (taken) close()

    Label {
        width: parent.width
        bottomPadding: Theme.smallGap
        text: root.taken ? "结束当前的连线后，才能同意下一位。" : "同意后，对方的画面会出现，钢琴也交给对方来弹。"
        wrapMode: Text.Wrap
        font.pixelSize: Theme.small
        color: Theme.inkFaint
    }
    ListView {
        id: list
        width: parent.width
        height: Math.round(Math.min(0.5 * root.height, Math.max(contentHeight, 520 * Design.u)))
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.session?.requests ?? null
        delegate: ApplyForConnection {
            required property int index
            required property var model
            width: list.width
            userId: model.ID
            canAgree: !root.taken
            onAgreed: root.session.agree_Connect(index)
        }
        StateView {
            parent: list
            state: list.count === 0 ? "empty" : "ready"
            emptyIcon: "hand"
            emptyText: "还没有人申请连线"
        }
    }
}
