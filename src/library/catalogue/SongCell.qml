import QtQuick
import Engine
import Library

// A song in a grid: poster, title, heart and listen button. `record` is a musiclAB, a list's `model.record`.
PressArea {
    id: root
    property alias record: song.record

    radius: Theme.radius
    tint: "transparent"
    scale: pressed ? 0.98 : 1
    Accessible.name: song.title
    subject: song.songId
    onClicked: song.click()

    MusiceNameClick { id: song }

    Picture {
        id: poster
        width: parent.width
        height: parent.height - words.height
        radius: Theme.radius
        address: song.poster
        placeholder: "music"
    }
    component RoundButton: PressArea {
        id: button
        property string icon
        property string hint
        property bool lit: false
        property color ground: Theme.card
        width: Theme.touch
        height: width
        radius: width / 2
        tint: "transparent"
        Accessible.role: Accessible.Button
        Accessible.name: hint
        Rectangle {
            anchors.centerIn: parent
            width: Math.round(96 * Design.u)
            height: width
            radius: width / 2
            color: button.lit ? (button.pressed ? Theme.accentPressed : Theme.accent) : button.pressed ? Theme.line : button.ground
            Icon {
                anchors.centerIn: parent
                name: button.icon
                size: 52 * Design.u
                color: button.lit ? Theme.accentInk : Theme.ink
            }
        }
    }
    RoundButton {
        anchors { right: poster.right; top: poster.top }
        icon: "heart"
        hint: song.favourite ? "取消收藏" : "加入收藏"
        lit: song.favourite
        subject: song.songId
        onClicked: song.CollectSatisfiedClick()
    }
    RoundButton {
        id: listen
        anchors { right: parent.right; rightMargin: -Theme.smallGap; verticalCenter: words.verticalCenter }
        ground: Theme.paperDeep
        visible: song.canListen
        icon: "play"
        hint: "试听"
        subject: song.songId
        onClicked: song.SatisfiedClick()
    }
    Column {
        id: words
        x: 6 * Design.u
        y: poster.height
        width: (listen.visible ? listen.x : parent.width) - x
        height: Math.round(156 * Theme.handUnit)
        topPadding: Theme.smallGap
        Label { width: parent.width; text: song.title; strong: true }
        Label {
            width: parent.width
            text: song.note
            color: Theme.inkFaint
            font.pixelSize: Theme.tiny
        }
    }
}
