import QtQuick
import Device
import Live

// Opens the connection panel, and shows whether a piano is connected. It stays lit after a piano was lost, for the notice
// of that is soon gone, and the player would go on unheard.
StageTool {
    id: root
    readonly property bool connected: QKPianoList.connected
    property bool hadPiano: connected

    icon: "piano"
    text: connected ? "钢琴已连接" : "连接钢琴"
    lit: hadPiano && !connected
    color: connected ? Stage.good : lit ? Stage.ground : Stage.ink
    onConnectedChanged: hadPiano = true
}
