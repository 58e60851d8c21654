import QtQuick
import Engine
import Teaching

// The box that shows how far a saved run is on its way to the staff.
Page {
    id: root
    property alias resultId: script.resultId
    property alias pace: script.pace
    property string songTitle

    RunOnStaff { id: script }
    Modal {
        isOpen: root.isOpen && script.step !== RunOnStaff.Entered
        onDismissed: script.cancel()

        Card {
            anchors.centerIn: parent
            width: Math.min(parent.width - 2 * Theme.pagePadding, 960 * Design.u)
            padding: Theme.pagePadding
            radius: 1.5 * Theme.radius

            Column {
                width: parent.width
                spacing: Theme.gap
                Label { width: parent.width; text: root.songTitle; strong: true; font.pixelSize: Theme.heading; horizontalAlignment: Text.AlignHCenter }
                Label { width: parent.width; text: "正在打开演奏…"; color: Theme.inkSoft; horizontalAlignment: Text.AlignHCenter }
                ProgressLine { width: parent.width; value: script.progress }
                PushButton { width: parent.width; small: true; kind: "quiet"; text: "取消"; enabled: script.step === RunOnStaff.Fetching; onClicked: script.cancel() }
            }
        }
    }
}
