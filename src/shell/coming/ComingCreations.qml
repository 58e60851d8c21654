import QtQuick
import Engine
import Shell

Page {
    id: page
    pianoButton: false
    ComingPage {
        title: "创作中心"
        text: "在这里录下你的演奏，\n编辑它，发布它。"
        canGoBack: true
        onBack: page.close()
    }
}
