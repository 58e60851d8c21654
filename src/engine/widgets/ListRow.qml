import QtQuick
import Engine

// One row of a list or of settings: icon or picture, title, note below it, detail at the right, chevron.
// In a Card: `Card { padding: 0; Column { ListRow { inset: Theme.gap } ... } }`.
// Children stand at the right end (a Toggle, a Badge ...). Signals as PressArea: clicked, longPressed ...
PressBase {
    id: root
    property string icon
    property string picture   // address; with `person` it is round
    property bool person: false
    property string title
    property string note
    property string detail
    property bool chevron: false
    property bool line: true
    property bool mark: false    // the chosen one of several
    property bool centred: false
    property color color: enabled ? Theme.ink : Theme.inkOff
    property real inset: Theme.pagePadding
    default property alias actions: slot.data

    implicitWidth: 800 * Design.u
    implicitHeight: Math.max(Theme.touch, words.height + 2 * Theme.smallGap,
                             Math.round((note !== "" || person || picture !== "" ? 204 : 156) * Design.u))
    activeFocusOnTab: enabled

    Rectangle {
        anchors.fill: parent
        anchors.margins: 8 * Design.u
        visible: root.pressed
        radius: Theme.smallRadius
        color: Theme.tint
    }
    // The Loader of Qt 6.4 can't make bound components, so `root` stays unqualified here.
    // qmllint disable unqualified
    Loader {
        id: front
        active: root.icon !== "" || root.picture !== "" || root.person
        visible: active
        x: root.inset
        anchors.verticalCenter: parent.verticalCenter
        sourceComponent: root.icon !== "" ? sign : portrait
        Component {
            id: sign
            Icon { name: root.icon; color: root.enabled ? Theme.inkSoft : Theme.inkOff }
        }
        Component {
            id: portrait
            Picture {
                width: Math.round(132 * Design.u)
                height: width
                address: root.picture
                radius: root.person ? width / 2 : Theme.smallRadius
                placeholder: root.person ? "user-round" : "music"
            }
        }
    }
    // qmllint enable unqualified
    Column {
        id: words
        x: front.active ? front.x + front.width + Theme.gap : root.inset
        width: tail.x - x - (tail.width > 0 ? Theme.gap : 0)
        anchors.verticalCenter: parent.verticalCenter
        spacing: 6 * Design.u
        Label {
            width: parent.width
            text: root.title
            maximumLineCount: 1
            color: root.mark ? Theme.accent : root.color
            strong: root.mark
            horizontalAlignment: root.centred ? Text.AlignHCenter : Text.AlignLeft
        }
        Label {
            visible: text !== ""
            width: parent.width
            text: root.note
            color: Theme.inkSoft
            font.pixelSize: Theme.small
        }
    }
    Row {
        id: tail
        x: parent.width - width - root.inset
        height: parent.height
        spacing: Theme.smallGap
        Label {
            visible: text !== ""
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, root.width * 0.4)
            text: root.detail
            color: Theme.inkSoft
            font.pixelSize: Theme.small
        }
        Row {
            id: slot
            visible: children.length > 0
            anchors.verticalCenter: parent.verticalCenter
            spacing: Theme.smallGap
        }
        Icon {
            visible: root.chevron
            anchors.verticalCenter: parent.verticalCenter
            name: "chevron-right"
            size: 52 * Design.u
            color: Theme.inkFaint
        }
    }
    Rectangle {
        visible: root.line
        anchors.bottom: parent.bottom
        x: words.x
        width: parent.width - x - root.inset
        height: Theme.hairline
        color: Theme.line
    }
    FocusRing { anchors.margins: 0; radius: Theme.smallRadius }
}
