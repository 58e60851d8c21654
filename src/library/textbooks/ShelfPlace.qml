import QtQuick
import Engine
import Library

// One place in the bookcase: its part of the back wall and of the board, the book on it, and its name on the board's edge.
PressArea {
    id: root
    required property ShelfBook book

    tint: "transparent"
    Accessible.role: Accessible.Button
    Accessible.name: book.title

    Rectangle {
        anchors { fill: parent; bottomMargin: edge.height }
        gradient: Gradient {
            GradientStop { position: 0; color: "#c4a57e" }
            GradientStop { position: 0.12; color: "#e6d3b5" }
            GradientStop { position: 1; color: "#f1e4cd" }
        }
    }
    Rectangle {
        id: board
        anchors.bottom: edge.top
        width: root.width
        height: Math.round(30 * Design.u)
        color: "#cf9f6c"
    }
    Rectangle {
        id: edge
        anchors.bottom: parent.bottom
        width: root.width
        height: Math.round(84 * Design.u)
        color: "#8a5a36"
        Label {
            anchors.centerIn: parent
            text: root.book.shortName
            color: Theme.nightInk
            font.pixelSize: Theme.small
        }
    }
    BookCover {
        anchors.horizontalCenter: parent.horizontalCenter
        y: board.y + Math.round(board.height / 2) - height - (root.pressed ? Theme.smallGap : 0)
        width: Math.round(Math.min(root.width - 56 * Design.u, (board.y - 48 * Design.u) / proportion))
        address: root.book.cover
        Behavior on y { enabled: root.pressed; NumberAnimation { duration: Theme.quick } }
    }
}
