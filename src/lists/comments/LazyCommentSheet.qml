pragma ComponentBehavior: Bound
import QtQuick
import Lists

// A CommentSheet over this item's parent. It is made at the first open(), so that its page opens sooner.
Repeater {
    id: root
    required property Criticism script
    property string emptyText

    function open() {
        model = 1;
        (itemAt(0) as CommentSheet).open()
    }

    model: 0
    CommentSheet { script: root.script; emptyText: root.emptyText }
}
