import QtQuick
import Engine

// What a tile in a row of four shows: a square picture, on which its children lie, a title and a note.
Column {
    id: root
    property alias picture: cover.address
    property alias placeholder: cover.placeholder
    property alias title: title.text
    property alias note: note.text
    default property alias overlay: cover.data

    width: parent.width

    Picture {
        id: cover
        width: root.width
        height: width
        radius: Theme.smallRadius
    }
    Label {
        id: title
        width: root.width
        topPadding: 10 * Design.u
        wrapMode: Text.Wrap
        maximumLineCount: 2 // one line holds only five characters
        lineHeight: 0.9
        font.pixelSize: Theme.small
        strong: true
    }
    Label {
        id: note
        width: root.width
        wrapMode: Text.Wrap
        maximumLineCount: 2 // a date and its time, a level and a composer
        lineHeight: 0.9
        color: Theme.inkFaint
        font.pixelSize: Theme.tiny
    }
}
