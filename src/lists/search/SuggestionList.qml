import QtQuick
import Engine
import Lists

// The list below a search box, for SuggestionRows.
PagedRows {
    emptyIcon: "search"
    footer: Item { height: 260 * Design.u } // the last row can be scrolled clear of the listening bar
}
