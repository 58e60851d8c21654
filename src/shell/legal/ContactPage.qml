import QtQuick
import Engine
import Shell

// How to reach us, and a field for a web address.
Page {
    id: root

    ContactUs { id: script }

    KeyboardRoom {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        clip: true
        Flickable {
            anchors.fill: parent
            contentHeight: column.height + 2 * Theme.bigGap
            Column {
                id: column
                y: Theme.bigGap
                anchors.horizontalCenter: parent.horizontalCenter
                width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
                spacing: Theme.bigGap
                Label {
                    width: parent.width
                    textFormat: Text.StyledText // our own text, from the app's resources
                    text: script.content
                    linkColor: Theme.accent
                    wrapMode: Text.Wrap
                    lineHeight: 1.25
                    onLinkActivated: link => script.Load(link)
                }
                InputField {
                    id: address
                    width: parent.width
                    label: "在浏览器中打开网址"
                    placeholder: "请输入网址"
                    icon: "globe"
                    error: script.error
                    onEdited: script.clearError()
                    onSubmitted: script.OpenUrl(text)
                    PushButton { small: true; kind: "quiet"; text: "打开"; onClicked: script.OpenUrl(address.text) }
                }
            }
        }
    }
    PageHeader { id: header; title: "联系我们"; onBack: root.close() }
}
