import QtQuick
import Engine
import Media

// The box that says which permissions an entry of the drawer lacks. `note` explains one that the user would not expect.
Page {
    id: page
    property alias text: box.text
    property string note

    PermissionBox {
        id: box
        isOpen: true
        onClosed: page.close()
        CentredText { visible: text !== ""; text: page.note; color: Theme.inkFaint; font.pixelSize: Theme.small }
    }
}
