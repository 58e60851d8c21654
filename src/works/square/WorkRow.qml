import QtQuick
import Engine
import Works

// A work or a live room: its cover, which opens the player, its author, and the button that lets the piano play it.
// `WorkRow { width: ...; record: model.record }` over a PagedList of SquareItems or ViewCreativeCenter. Its height follows
// its width; a narrow one, as one of three in a row, leaves the author out.
Item {
    id: root
    property alias record: script.record
    readonly property bool narrow: width < 560 * Design.u
    readonly property bool wide: width >= 900 * Design.u

    implicitHeight: WorkRowSize.heightFor(width)

    CreatRank { id: script }

    PressArea {
        objectName: "workRow"
        anchors.fill: parent
        tint: "transparent"
        radius: Theme.radius
        subject: script.itemId
        onClicked: script.OnVideoButtonClick()

        Rectangle { // beside a cover of another shape
            anchors.fill: cover
            anchors.margins: 1
            visible: cover.ready
            radius: cover.radius
            color: Theme.night
        }
        Picture {
            id: cover
            width: root.width
            height: WorkRowSize.coverHeightFor(width)
            radius: root.narrow ? Theme.smallRadius : Theme.radius
            fill: Picture.Fit
            address: script.cover
            placeholder: script.isRoom ? "radio" : "piano"
        }
        Rectangle { // the outline keeps a pale cover, such as white keys, from merging with the page
            anchors.fill: cover
            radius: cover.radius
            color: (parent as PressArea).pressed ? Theme.tint : "transparent"
            border { width: Theme.hairline; color: Theme.line }
        }
    }
    Rectangle { // at the top, because most covers have a keyboard at the bottom
        anchors { left: parent.left; top: parent.top; margins: Math.round(28 * Design.u) }
        visible: !root.narrow
        width: sign.width + 2 * Math.round(28 * Design.u)
        height: Math.round(80 * Design.u)
        radius: height / 2
        color: script.isRoom ? Theme.accent : Theme.tag
        Row {
            id: sign
            anchors.centerIn: parent
            spacing: Math.round(12 * Design.u)
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: script.isRoom ? "radio" : "play"
                size: 40 * Design.u
                color: Theme.accentInk
            }
            Label {
                anchors.verticalCenter: parent.verticalCenter
                text: script.isRoom ? "直播中" : "观看"
                font.pixelSize: Theme.tiny
                color: Theme.accentInk
            }
        }
    }
    Item {
        anchors { left: parent.left; right: parent.right; top: parent.top; topMargin: cover.height; bottom: parent.bottom }
        RoundPicture {
            id: avatar
            anchors.verticalCenter: parent.verticalCenter
            visible: !root.narrow
            size: (root.wide ? 112 : 96) * Design.u
            address: script.avatar
            PressArea {
                objectName: "authorAvatar"
                anchors.fill: parent
                radius: width / 2
                reach: Math.ceil((Theme.touch - width) / 2)
                subject: script.itemId
                onClicked: script.OnDatumHeadCLick()
            }
        }
        Column {
            x: root.narrow ? 0 : avatar.width + Math.round(28 * Design.u)
            width: (script.isRoom ? likes.x : listen.x) - x - (root.narrow ? 0 : Theme.smallGap)
            anchors.verticalCenter: parent.verticalCenter
            Label {
                width: parent.width
                text: script.title
                strong: true
                font.pixelSize: root.wide ? Theme.body : Theme.small
                wrapMode: root.narrow ? Text.Wrap : Text.NoWrap
                maximumLineCount: root.narrow ? 2 : 1
            }
            Label {
                width: parent.width
                visible: !root.narrow
                text: script.summary === "" ? script.nickname : script.nickname + " · " + script.summary
                color: Theme.inkFaint
                font.pixelSize: root.wide ? Math.max(38 * Design.u, Theme.tiny) : Theme.tiny
                maximumLineCount: 1
            }
        }
        IconButton {
            id: listen
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            visible: !script.isRoom
            width: Math.round((root.narrow ? 84 : root.wide ? 112 : 96) * Design.u)
            height: width
            reach: Math.ceil((Theme.touch - width) / 2)
            filled: true
            icon: script.sounding ? "disc-3" : "headphones"
            hint: "用钢琴听"
            size: Math.round((root.narrow ? 44 : root.wide ? 58 : 50) * Design.u)
            ground: script.sounding ? Theme.accent : Theme.accentSoft
            color: script.sounding ? Theme.accentInk : Theme.accent
            rotation: script.sounding ? script.discDegrees : 0
            subject: script.itemId
            onClicked: script.OnLiveButtonClick()
        }
        Row {
            id: likes
            anchors { right: parent.right; verticalCenter: parent.verticalCenter }
            visible: script.isRoom
            spacing: Math.round(12 * Design.u)
            Icon { anchors.verticalCenter: parent.verticalCenter; name: "heart"; size: 48 * Design.u; color: Theme.inkFaint }
            Label { text: script.roomLikes; font.pixelSize: Theme.small; color: Theme.inkFaint }
        }
    }
}
