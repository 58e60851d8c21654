import QtQuick
import Engine
import Live

// The beauty settings. They stand below the own picture and leave it free, so that their effect can be seen.
Item {
    id: root
    signal done()

    component Setting: Item {
        id: setting
        property alias name: nameLabel.text
        property alias valueText: valueLabel.text
        property alias value: slider.value
        signal moved(real value)

        width: parent.width
        height: Theme.touch
        Label { id: nameLabel; anchors.verticalCenter: parent.verticalCenter; color: Stage.ink }
        ValueSlider {
            id: slider
            objectName: setting.name + "Slider"
            anchors { left: nameLabel.right; right: valueLabel.left; leftMargin: Theme.gap }
            to: 100
            stepSize: 1
            track: Stage.glassPressed
            onMoved: value => setting.moved(value)
        }
        Label {
            id: valueLabel
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            width: Math.round(140 * Design.u)
            horizontalAlignment: Text.AlignRight
            font.pixelSize: Theme.small
            color: Stage.inkSoft
        }
    }

    Beauty { id: script }
    BackHandler { onBack: root.done() }

    Column {
        width: parent.width
        spacing: Theme.gap
        SegmentBar {
            width: parent.width
            choices: ["光滑", "自然"]
            currentIndex: script.natural ? 1 : 0
            onChosen: index => index === 0 ? script.OnSmooth() : script.OnNatural()
        }
        Setting {
            name: "磨皮"
            value: script.smoothing
            valueText: script.smoothingText
            onMoved: value => script.ValueBeautyChangeCheck(value)
        }
        Setting {
            name: "美白"
            value: script.whitening
            valueText: script.whiteningText
            onMoved: value => script.ValueWhiteningChangeCheck(value)
        }
    }
    PushButton {
        anchors.bottom: parent.bottom
        width: parent.width
        kind: "plain"
        text: "完成"
        onClicked: root.done()
    }
}
