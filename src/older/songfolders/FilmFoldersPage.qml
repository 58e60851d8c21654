import QtQuick
import Engine
import Older

Page {
    MusicAllFilm { id: script }

    PageHeader { id: header; title: "本机的影视曲目"; onBack: script.ReturnClick() }
    LocalSongs { anchors { fill: parent; topMargin: header.height } list: script }
}
