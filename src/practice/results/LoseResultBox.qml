import QtQuick
import Engine

// Asks before a result that is not saved is lost.
PromptBox {
    property bool leaves: false // else it starts anew
    function ask(byLeaving) {
        leaves = byLeaving
        open()
    }
    text: "这次的成绩还没有保存，" + accept + "就没有了"
    accept: leaves ? "离开" : "重新开始"
    refuse: "取消"
    kind: "danger"
}
