import QtQuick
import Engine

// One section of the gallery: a title over a card.
Column {
    id: root
    required property NoticeBar notice
    required property Item scene
    property string title
    property alias padding: card.padding
    default property alias content: card.content

    spacing: Theme.smallGap

    Label {
        text: root.title
        color: Theme.inkSoft
        font.pixelSize: Theme.small
        leftPadding: Theme.gap
    }
    Card { id: card; width: parent.width }
}
