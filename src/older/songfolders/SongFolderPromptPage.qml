import QtQuick
import Engine
import Older

Page {
    id: page

    SongFolderPrompt { id: script }

    PromptBox {
        isOpen: page.isOpen
        text: script.question
        refuse: script.hasSong ? "取消" : ""
        stays: true
        busy: script.busy
        onAccepted: script.sure()
        onRefused: script.OnRefuseClick()
        ProgressLine { width: parent.width; visible: script.sceneProgress > 0; value: script.sceneProgress }
    }
}
