import QtQuick
import Engine
import Older

Page {
    PinJia { id: script }

    PageHeader {
        id: header
        title: "评价"
        onBack: script.OnRefuseClick()
        PushButton { kind: "quiet"; text: "发布"; onClicked: script.OnFabuClick() }
    }
    InputArea {
        anchors { top: header.bottom; left: parent.left; right: parent.right; margins: Theme.pagePadding }
        placeholder: "写下你的评价"
    }
}
