pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Social

// Friends under their letters, with the index beside them and the states of a list that isn't there. Children stand
// above the first letter and scroll with the rows.
Item {
    id: root
    required property FiledFriends source
    property bool choosing: false // rows show whether they are among `chosen`
    property var chosen: []
    property alias emptyText: standIn.emptyText
    default property alias fixedRows: fixed.data
    readonly property string topMark: "↑"
    signal tapped(string userId)

    function frendGrioupChanger(letter: string) {
        list.cancelFlick()
        list.positionViewAtIndex(Math.max(0, source.rowOfLetter(letter)), ListView.Beginning)
        if (letter === topMark)
            list.contentY = list.originY - list.topMargin
    }

    ListView {
        id: list
        objectName: "friendRows"
        anchors.fill: parent
        clip: true
        topMargin: fixed.height
        bottomMargin: Theme.gap
        boundsBehavior: Flickable.DragOverBounds
        model: root.source.rows
        onTopMarginChanged: contentY = originY - topMargin
        Recycling { view: list }

        delegate: Item {
            id: entry
            required property string userId
            required property string name
            required property string face
            required property string letter
            required property bool opensLetter
            required property bool closesLetter
            width: list.width
            height: row.y + row.height

            Label {
                visible: entry.opensLetter
                x: Theme.pagePadding
                height: row.y
                verticalAlignment: Text.AlignBottom
                text: entry.letter
                color: Theme.accent
                font.pixelSize: Theme.small
                strong: true
            }
            ListRow {
                id: row
                y: entry.opensLetter ? Math.round(84 * Design.u) : 0
                width: parent.width - Theme.gap
                height: Math.round(180 * Design.u)
                person: true
                picture: entry.face
                title: entry.name
                line: !entry.closesLetter
                onClicked: root.tapped(entry.userId)
                Rectangle {
                    id: ring
                    readonly property bool marked: root.chosen.includes(entry.userId)
                    visible: root.choosing
                    width: Math.round(64 * Design.u)
                    height: width
                    radius: width / 2
                    color: marked ? Theme.accent : Theme.card
                    border { width: marked ? 0 : Theme.hairline; color: Theme.inkFaint }
                    Icon { visible: ring.marked; anchors.centerIn: parent; name: "check"; size: 42 * Design.u; color: Theme.accentInk }
                }
            }
        }
        Column {
            id: fixed
            parent: list.contentItem
            y: list.originY - height
            width: list.width
        }
    }
    LetterIndex {
        visible: root.source.letters.length > 0
        anchors { right: parent.right; top: parent.top; bottom: parent.bottom }
        letters: (fixed.height > 0 ? [root.topMark] : []).concat(Array.from(root.source.letters))
        onEntered: letter => root.frendGrioupChanger(letter)
    }
    StateView {
        id: standIn
        anchors.topMargin: fixed.height
        state: root.source.state
        emptyIcon: "users-round"
        failedText: Friends.load.failure || Texts.loadFailed
        onRetry: root.source.reload()
    }
}
