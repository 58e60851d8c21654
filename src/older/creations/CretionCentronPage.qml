pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Works
import Older

Page {
    id: page

    CretionCentron { id: script }

    PageHeader { id: header; title: "我的创作"; onBack: page.close() }
    Row {
        id: modes
        anchors { top: header.bottom; topMargin: Theme.smallGap; horizontalCenter: parent.horizontalCenter }
        spacing: Theme.smallGap
        component Mode: PushButton { kind: "plain"; small: true }
        Mode {
            visible: script.mode !== CretionCentron.Publishing
            icon: script.mode === CretionCentron.Deleting ? "x" : "trash-2"
            text: script.mode === CretionCentron.Deleting ? "取消删除" : "删除创作"
            onClicked: script.RemoveCreation()
        }
        Mode {
            visible: script.mode === CretionCentron.Browsing
            icon: "plus"
            text: "新的创作"
            onClicked: script.AddCreation()
        }
        Mode {
            visible: script.mode !== CretionCentron.Deleting
            icon: script.mode === CretionCentron.Publishing ? "x" : "send"
            text: script.mode === CretionCentron.Publishing ? "取消发布" : "发布创作"
            onClicked: script.PushCreation()
        }
    }
    FourTiles {
        anchors { top: modes.bottom; topMargin: Theme.smallGap; bottom: sure.visible ? sure.top : parent.bottom }
        clip: true
        source: script.works
        emptyText: "没有作品～"
        emptyIcon: "clapperboard"
        delegate: CreationPosterVS { page: script }
    }
    PushButton {
        id: sure
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding }
        visible: script.mode === CretionCentron.Publishing
        text: "发布"
        onClicked: script.OnPulishSureClick()
    }
}
