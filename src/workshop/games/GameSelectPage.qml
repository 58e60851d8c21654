import QtQuick
import Engine
import Workshop

// Two buttons that lead straight into the games.
Page {
    id: page

    GameSelect { id: script }

    PageHeader { title: "选择场景"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 720 * Design.u
        spacing: Theme.bigGap
        PushButton { width: parent.width; icon: "gem"; text: "落点"; onClicked: script.load("game3") }
        PushButton { width: parent.width; icon: "music"; text: "走谱"; onClicked: script.load("game4") }
    }
}
