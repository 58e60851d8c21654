import QtQuick
import Engine
import Workshop

// A slider and two buttons.
Page {
    id: page

    NewBehaviourScript { id: script }

    PageHeader { title: "滑块测试"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 720 * Design.u
        spacing: Theme.bigGap
        ValueSlider { id: slider; objectName: "valueSlider"; width: parent.width }
        PushButton { width: parent.width; text: "前景"; onClicked: script.log(slider.value) }
        PushButton { width: parent.width; kind: "plain"; text: "背景"; onClicked: script.log(slider.value) }
    }
}
