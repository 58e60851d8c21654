import QtQuick
import Engine
import Lists

// What a long press on a comment offers.
Page {
    id: page
    onIsOpenChanged: isOpen ? menu.open() : menu.close()

    CommentRemove { id: script }
    ChoiceSheet {
        id: menu
        choices: ["删除评论"]
        onChosen: script.OnRemoveCommClick()
        onIsOpenChanged: if (!isOpen) page.close()
    }
}
