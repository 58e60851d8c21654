import QtQuick
import Engine
import Older

Page {
    id: page

    RemoveCreationd { id: script }
    PromptBox {
        isOpen: page.isOpen
        text: script.hasWork ? "确定要删除《" + script.name + "》？" : "没有要删除的作品"
        accept: script.hasWork ? "删除" : "知道了"
        refuse: script.hasWork ? "取消" : ""
        kind: script.hasWork ? "danger" : "accent"
        stays: true
        busy: script.deleting
        onAccepted: script.OnSureClick()
        onRefused: script.OnRequseClick()
    }
}
