pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Practice

// The settings of the staff screen, at the right edge of a landscape scene: open(). Its contents are made when it opens.
Item {
    id: root
    property bool autoPlay: false // locks the options that don't apply
    readonly property PlaySettings script: settings
    readonly property bool isOpen: settings.isOpen
    signal opened()                   // pause the song
    signal confirmed(bool dontRestat) // Game4Configure::oldSetProperty is new

    function open() { settings.setBgShow(true) }

    anchors.fill: parent

    PlaySettings {
        id: settings
        onOpened: root.opened()
        onConfirmed: dontRestat => root.confirmed(dontRestat)
        onNeedsPiano: message => {
            notice.text = message
            notice.open()
        }
    }
    Modal {
        id: cover
        isOpen: settings.isOpen
        onDismissed: settings.setBgShow(false)
        onTouched: settings.setBgShow(false)

        Loader {
            active: cover.visible
            anchors.right: parent.right
            width: Math.min(parent.width, 1560 * Design.u)
            height: parent.height
            sourceComponent: PlayOptions {
                script: settings
                autoPlay: root.autoPlay
            }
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
        id: forces
        isOpen: settings.showsForces
        onDismissed: settings.SetIntensityColse()
        onTouched: settings.SetIntensityColse()

        Loader {
            active: forces.visible
            anchors.centerIn: parent
            width: Math.min(parent.width - 2 * Theme.gap, 2400 * Design.u)
            sourceComponent: ForceTable {
                script: settings
                onScaleAsked: scaleBox.script.open()
            }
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
