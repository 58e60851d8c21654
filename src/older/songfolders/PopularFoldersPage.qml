import QtQuick
import Engine
import Older

Page {
    MusicAllPopular { id: script }

    PageHeader { id: header; title: "本机的热门曲目"; onBack: script.ReturnClick() }
    LocalSongs { anchors { fill: parent; topMargin: header.height } list: script }
}
