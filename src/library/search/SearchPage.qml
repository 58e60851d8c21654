pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Library
import Lists

// The song search: a box, a line that says what is listed or what is wrong, and the list.
Page {
    id: page
    readonly property bool showsResults: script.mode === SousuoButton.Results

    SousuoButton {
        id: script
        onSearched: {
            results.forceActiveFocus()
            Qt.inputMethod.hide()
        }
    }
    BackHandler { enabled: page.isOpen; onBack: script.SeachClick() }

    SearchBar {
        id: box
        placeholder: "输入曲名"
        text: script.text
        onBack: script.SeachClick()
        onEdited: typed => script.Changed_Value(typed)
        onEditingEnded: if (page.isOpen) script.End_Value(text)
        onCleared: script.ClearInputClick()
        onSubmitted: script.ButtonClick()
    }
    SearchLine {
        id: line
        anchors.top: box.bottom
        error: script.error
        heading: script.rows.count === 0 ? ""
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
