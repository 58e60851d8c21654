import QtQuick
import Engine
import Practice

// The settings of the staff screen, at the right edge of a landscape scene: open().
Item {
    id: root
    property bool autoPlay: false // locks the options that don't apply
    property bool replay: false // of a homework, which plays its own notes
    readonly property PlaySettings script: settings
    readonly property bool isOpen: settings.isOpen

    function open() { settings.setBgShow(true) }

    anchors.fill: parent

    PlaySettings {
        id: settings
        onNeedsPiano: message => {
            notice.text = message
            notice.open()
        }
    }
    Modal {
        isOpen: settings.isOpen
        onDismissed: settings.setBgShow(false)
        onTouched: settings.setBgShow(false)

        PlayOptions {
            anchors.right: parent.right
            width: Math.min(parent.width, 1620 * Design.u)
            height: parent.height
            script: settings
            autoPlay: root.autoPlay
            replay: root.replay
            NumberAnimation on anchors.rightMargin {
                running: settings.isOpen
                from: -300 * Design.u
                to: 0
                duration: Theme.slide
                easing.type: Easing.OutCubic
            }
        }
    }
    Modal {
        isOpen: settings.showsForces
        onDismissed: settings.SetIntensityColse()
        onTouched: settings.SetIntensityColse()

        ForceTable {
            anchors.centerIn: parent
            width: Math.min(parent.width - 2 * Theme.gap, 2400 * Design.u)
            height: Math.min(parent.height - 2 * Theme.gap, implicitHeight)
            script: settings
            onScaleAsked: scaleBox.script.open()
        }
    }
    ForceScaleBox { id: scaleBox }
    PromptBox {
        isOpen: settings.isAsking
        stays: true
        text: "设置还未保存，是否保存设置"
        accept: "保存"
        refuse: "不保存"
        onAccepted: settings.setSure(false)
        onRefused: settings.setNotSure()
    }
    PromptBox { id: notice }
}
