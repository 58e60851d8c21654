import QtQuick
import Engine

// Two small buttons at the left edge, half-way down, and the log. Whatever they don't cover stays usable.
Item {
    id: list
    anchors.fill: parent
    z: 1000

    component DebugButton: Rectangle {
        id: button
        property string text
        signal pressed
        width: 100
        height: 40
        color: "#d0303030"
        border.color: "white"
        Text {
            anchors.centerIn: parent
            text: button.text
            textFormat: Text.PlainText
            color: "white"
            font.pixelSize: 18
        }
        MouseArea {
            anchors.fill: parent
            onPressed: button.pressed()
        }
    }

    Rectangle {
        visible: DebugManager.listShown
        x: 80
        y: 20
        width: Math.min(800, list.width - 160)
        height: Math.min(2000, list.height - 40)
        color: "#e0202020"
        Text {
            x: 10
            height: 30
            text: "Debug Error Window"
            color: "white"
            font.pixelSize: 18
        }
        ListView {
            id: view
            anchors { fill: parent; topMargin: 30; margins: 10 }
            clip: true
            model: DebugManager.lines
            delegate: Text {
                required property string modelData
                width: ListView.view.width
                text: modelData
                textFormat: Text.PlainText
                wrapMode: Text.Wrap
                color: "white"
                font.pixelSize: 24
            }
        }
        Timer {
            interval: 250
            repeat: true
            triggeredOnStart: true
            running: DebugManager.listShown
            onTriggered: {
                const row = view.indexAt(0, view.contentY)
                if (DebugManager.refresh() && row >= 0) // the list has begun anew
                    view.positionViewAtIndex(row, ListView.Beginning)
            }
        }
    }
    Column {
        y: Math.floor(list.height / 2)
        DebugButton {
            text: "ShowError"
            onPressed: DebugManager.showError()
        }
        DebugButton {
            text: "Clear"
            onPressed: DebugManager.clear()
        }
    }
}
