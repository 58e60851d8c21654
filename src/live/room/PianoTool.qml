import QtQuick
import Device
import Live

// Opens the connection panel, and shows whether a piano is connected.
StageTool {
    icon: "piano"
    text: QKPianoList.connected ? "钢琴已连接" : "连接钢琴"
    color: QKPianoList.connected ? Stage.good : Stage.ink
}
