import QtQuick
import Engine

// An early row of a practice record. Nothing fills it; its button shows its panel, which holds the row's children.
Column {
    id: root
    property alias head: row.picture
    property alias nick: row.title
    property alias practiseTime: row.note
    default property alias content: panel.content

    data: [
        ListRow {
            id: row
            width: root.width
            person: true
            PushButton { small: true; kind: "plain"; text: "回放"; onClicked: panel.visible = true }
        },
        Card { id: panel; visible: false; width: root.width }
    ]
}
