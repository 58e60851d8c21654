import QtQuick
import Engine
import People

// What a tap on one's own cover offers.
ChoiceSheet {
    id: root
    title: "更换封面"
    choices: ["从图库选择"]
    onChosen: script.OnAddButtonClick()

    ChangeBackgroundPicture { id: script; onCloseWanted: root.close() }
}
