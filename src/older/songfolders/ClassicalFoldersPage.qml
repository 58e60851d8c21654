import QtQuick
import Engine
import Older

Page {
    MusicAllClass { id: script }

    PageHeader { id: header; title: "本机的古典曲目"; onBack: script.ReturnClick() }
    LocalSongs { anchors { fill: parent; topMargin: header.height } list: script }
}
