import QtQuick
import Engine
import Workshop

// A button that opens the file browser, and what has come of it.
Page {
    id: page

    Test { id: script }

    PageHeader { title: "文件测试"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 900 * Design.u
        spacing: Theme.gap
        Picture {
            objectName: "chosenPicture"
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.round(500 * Design.u)
            height: width
            radius: Theme.smallRadius
            address: script.image
        }
        Label { width: parent.width; text: script.text; wrapMode: Text.Wrap; horizontalAlignment: Text.AlignHCenter; color: Theme.inkSoft }
        PushButton { width: parent.width; icon: "folder-open"; text: "打开文件"; onClicked: script.OpenFile() }
    }
}
