pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Library

// The song search: a box, a line that says what is listed or what is wrong, and the list.
Page {
    id: page
    readonly property bool showsResults: script.mode === SousuoButton.Results

    pianoButton: false

    SousuoButton {
        id: script
        onSearched: {
            results.forceActiveFocus()
            Qt.inputMethod.hide()
        }
    }
    BackHandler { enabled: page.isOpen; onBack: script.SeachClick() }

    IconButton {
        id: back
        x: Theme.smallGap
        anchors.verticalCenter: box.verticalCenter
        icon: "chevron-left"
        hint: "返回"
        size: 76 * Design.u
        width: Theme.touch
        height: Theme.touch
        onClicked: script.SeachClick()
    }
    InputField {
        id: box
        anchors { left: back.right; right: go.left; rightMargin: Theme.smallGap }
        y: Theme.pagePadding
        focus: true
        icon: "search"
        placeholder: "输入曲名"
        text: script.text
        onEdited: script.Changed_Value(text)
        onActiveFocusChanged: if (!activeFocus && page.isOpen) script.End_Value(text)
        onSubmitted: script.ButtonClick()
        Component.onCompleted: Qt.callLater(begin)
        IconButton { // the field's own is there only while it has the cursor
            visible: box.text !== "" && !box.activeFocus
            width: 96 * Design.u
            icon: "x"
            hint: "清空"
            size: 52 * Design.u
            color: Theme.inkSoft
            onClicked: {
                script.ClearInputClick()
                box.begin()
            }
        }
    }
    PushButton {
        id: go
        anchors { right: parent.right; rightMargin: Theme.smallGap; verticalCenter: box.verticalCenter }
        kind: "quiet"
        small: true
        text: "搜索"
        onClicked: {
            Qt.inputMethod.commit()
            script.ButtonClick()
        }
    }
    Label {
        id: line
        anchors { top: box.bottom; topMargin: Theme.gap; left: parent.left; right: parent.right; margins: Theme.pagePadding }
        height: Math.round(72 * Design.u)
        font.pixelSize: Theme.small
        color: script.error !== "" ? Theme.bad : Theme.inkFaint
        text: script.error !== "" ? script.error
            : script.rows.count === 0 ? ""
            : script.mode === SousuoButton.History ? "搜索历史"
            : page.showsResults ? "找到 " + script.rows.count + " 首" : "相关曲目"
    }
    SuggestionList {
        anchors { top: line.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: !page.showsResults
        source: page.showsResults ? null : script.rows
        emptyText: "输入曲名，找到想弹的曲子"
        delegate: SuggestionRow {
            required property int index
            required property var model
            width: ListView.view.width
            title: model.MusicTitle
            typed: script.text
            isHistory: model.sing_id === -1
            onClicked: script.searchFor(title)
            onRemoved: script.RemoveLocalHis(index)
        }
    }
    SongGrid {
        id: results
        anchors { top: line.bottom; bottom: parent.bottom }
        visible: page.showsResults
        source: page.showsResults ? script.rows : null
        emptyIcon: "search-x"
        emptyText: "换个词再试试"
    }
}
