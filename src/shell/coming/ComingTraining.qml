import QtQuick
import Engine
import Shell

Page {
    id: page
    ComingPage {
        title: "云培训"
        text: "在这里跟着老师的课程，\n从头学会一首曲子。"
        canGoBack: true
        onBack: page.close()
    }
}
