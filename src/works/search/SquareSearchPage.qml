pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import Works

// The search of the square: a box, a line that says what is listed or what is wrong, and the list.
Page {
    id: page

    SquareSearch {
        id: script
        onSearched: {
            hits.forceActiveFocus()
            Qt.inputMethod.hide()
        }
    }

    SearchBar {
        id: box
        placeholder: "输入作品名"
        text: script.text
        onBack: script.OnReturnClick()
        onEdited: typed => script.Changed_Value(typed)
        onEditingEnded: if (page.isOpen) script.End_Value(text)
        onCleared: script.SuoInputClearClick()
        onSubmitted: script.OnCentronReachClick()
    }
    SearchLine {
        id: line
        anchors.top: box.bottom
        error: script.error
        heading: script.showsHits ? (script.hits.count > 0 ? "搜索结果" : "")
            : script.suggestions.count === 0 ? ""
            : script.blank ? "搜索历史" : "相关作品"
    }
    SuggestionList {
        anchors { top: line.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        visible: !script.showsHits
        source: script.suggestions
        emptyText: script.blank ? "输入作品名，找到想看的演奏" : "点“搜索”，接着找"
        delegate: SuggestionRow {
            required property int index
            required property var model
            width: ListView.view.width
            title: model.Title
            typed: script.text
            isHistory: script.blank
            onClicked: script.SuoClick(index)
            onRemoved: script.RemoveLocalHis(index)
        }
    }
    WorkGrid {
        id: hits
        objectName: "searchHits"
        anchors { top: line.bottom; topMargin: Theme.smallGap; bottom: parent.bottom }
        visible: script.showsHits
        source: script.hits
        tips: PullTips { pullDownLoadsMore: true }
        emptyIcon: "search-x"
        emptyText: "Sorry !没有找到您要的创作曲"
    }
}
