import QtQuick
import Engine
import Shell

Page {
    id: page
    ComingPage {
        title: "教材"
        text: "我们正在准备这里的内容。"
        canGoBack: true
        onBack: page.close()
    }
}
