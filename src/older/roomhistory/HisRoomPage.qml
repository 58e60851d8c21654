import QtQuick
import Engine
import Older
import Shell
import Teaching

Page {
    id: page

    HisRoom { id: script }

    PageHeader { id: header; title: "历史练习房"; onBack: page.close() }
    OpeningHeader { id: opening; anchors.top: header.bottom; width: parent.width; heading: script.heading }
    LoadView { anchors.topMargin: opening.y + opening.height; load: script.load }
}
