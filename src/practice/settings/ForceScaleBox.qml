import QtQuick
import Engine
import Practice

// Scales the forces of all notes: script.open().
PromptBox {
    id: root
    readonly property ForceSetting script: setting

    title: "整体力度"
    text: setting.Force + "%"
    refuse: "取消"
    stays: true
    isOpen: setting.isOpen
    onAccepted: setting.Sure()
    onRefused: setting.Cancel()
    data: ForceSetting { id: setting }

    ValueSlider {
        objectName: "forceScale"
        width: parent.width
        from: 10
        to: 200
        stepSize: 1
        value: setting.Force
        onMoved: value => setting.Force = value
    }
}
