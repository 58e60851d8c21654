import QtQuick
import Engine
import Shell

Page {
    id: page
    pianoButton: false
    ComingPage {
        title: "个人中心"
        text: "你的作品和收藏，\n会放在这里。"
        canGoBack: true
        onBack: page.close()
    }
}
