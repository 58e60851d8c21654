import QtQuick
import Engine
import Older

Page {
    MusicAllPop { id: script }

    PageHeader {
        id: header
        title: script.labels[categories.current] ?? ""
        onBack: script.ReturnClick()
        IconButton { icon: "list"; hint: "分类"; onClicked: categories.open() }
        IconButton { icon: script.downloading ? "hourglass" : "download"; hint: "下载"; enabled: !script.downloading; onClicked: script.download() }
    }
    LocalSongs { anchors { fill: parent; topMargin: header.height } list: script }
    ChoiceSheet {
        id: categories
        title: "分类"
        choices: script.labels
        current: script.categories.indexOf(script.category)
        onChosen: index => script.SingAllMusic(script.categories[index])
    }
}
