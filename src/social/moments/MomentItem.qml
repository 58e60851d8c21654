import QtQuick
import Engine
import Social

// One moment: who, a text and a picture. Its children are the details, which the button folds open and shut.
Column {
    id: root
    property alias head: author.picture
    property alias nickname: author.title
    property alias content: author.note
    property alias cover: picture.address
    default property alias details: folded.data

    MontentChilds { id: moment }

    ListRow {
        id: author
        width: root.width
        person: true
        line: false
        IconButton { icon: "ellipsis"; hint: "详情"; onClicked: moment.OnDetailClick() }
    }
    Picture { id: picture; x: Theme.pagePadding; width: root.width - 2 * x; height: width * 9 / 16; radius: Theme.smallRadius }
    Column { id: folded; width: root.width; visible: moment.detailed }
}
