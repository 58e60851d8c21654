import QtQuick
import Lists

// The ListDriver of a ListView or GridView: it also gives the view its model. For PagedRows and PagedTiles.
ListDriver {
    id: root
    readonly property var rowsView: view // the two have no common type in QML

    // Qt 6.4 would show recycled rows of the last model, with their old texts; switching the recycling off drops them.
    function showSource() {
        if (!rowsView || rowsView.model === (source ? source.rows : null))
            return
        rowsView.reuseItems = false
        rowsView.model = source ? source.rows : null
        rowsView.reuseItems = true
        rowsView.positionViewAtBeginning()
    }
    Component.onCompleted: showSource()
    onSourceChanged: showSource()
    onRestarted: rowsView.positionViewAtBeginning()
}
