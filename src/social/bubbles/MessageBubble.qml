import QtQuick
import Engine
import Social

// One message of the chat: the sender's picture and name, and what it carries; the user's own on the right. Give it an
// `entry` and a width. Its height follows at once, spacing included, and is 0 for a message that shows nothing.
Item {
    id: root
    property alias entry: script.entry
    readonly property bool mine: script.mine
    /// From either edge to the body.
    readonly property real lane: Theme.gap + face.width + Math.round(24 * Design.u)
    readonly property real room: width - lane - Theme.touch - Theme.smallGap
    readonly property Item body: script.kind === OneMessgeAttribute.Text ? words : other

    height: script.kind === OneMessgeAttribute.Nothing ? 0 : Math.ceil(place.y + place.height) + Math.round(22 * Design.u)

    OneMessgeAttribute { id: script }

    Item {
        anchors.fill: parent
        visible: script.kind !== OneMessgeAttribute.Nothing

        RoundPicture {
            id: face
            x: root.mine ? root.width - Theme.gap - width : Theme.gap
            y: Math.round(22 * Design.u)
            size: 120 * Design.u
            address: script.senderFace
        }
        Label {
            id: name
            x: root.mine ? root.width - root.lane - width : root.lane
            y: face.y - Math.round(8 * Design.u)
            width: root.room
            horizontalAlignment: root.mine ? Text.AlignRight : Text.AlignLeft
            text: script.senderName
            color: Theme.inkFaint
            font.pixelSize: Theme.tiny
        }
        Item {
            id: place
            x: root.mine ? root.width - root.lane - width : root.lane
            y: name.y + name.height
            width: root.body.width
            height: root.body.height

            // Most messages are words, so those are always at hand for a recycled row.
            TextBubble {
                id: words
                visible: root.body === words
                text: script.text
                mine: root.mine
                room: root.room
            }
            // The Loader of Qt 6.4 can't make bound components, so `root` and `script` stay unqualified here.
            // qmllint disable unqualified
            Loader {
                id: other
                sourceComponent: {
                    switch (script.kind) {
                    case OneMessgeAttribute.Picture:
                    case OneMessgeAttribute.Video: return picture
                    case OneMessgeAttribute.Voice: return voice
                    case OneMessgeAttribute.File:
                    case OneMessgeAttribute.SharedWork: return file
                    case OneMessgeAttribute.Homework: return homework
                    default: return null
                    }
                }
            }
            Component { id: picture; PictureBubble { message: script; room: root.room } }
            Component { id: voice; VoiceBubble { message: script; room: root.room } }
            Component { id: file; FileBubble { message: script; room: root.room } }
            Component { id: homework; HomeworkBubble { message: script; room: root.room } }
            Loader {
                anchors { right: parent.left; verticalCenter: parent.verticalCenter }
                active: script.sending || script.failed
                sourceComponent: SendMark { message: script }
            }
            // qmllint enable unqualified
        }
    }
}
