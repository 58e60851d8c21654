import QtQuick
import Engine
import Live

// The heart. When it is lit, a second one floats up from it.
IconButton {
    id: root
    required property bool liked

    width: Theme.touch
    height: width
    size: Math.round(62 * Design.u)
    icon: "heart"
    hint: liked ? "取消点赞" : "点赞"
    filled: true
    ground: liked ? Theme.accent : Stage.glass
    color: liked ? Theme.accentInk : Stage.heart
    onLikedChanged: if (liked) rising.restart()

    Icon {
        id: floater
        property real flown: 1
        x: (root.width - width) / 2 - Math.sin(flown * Math.PI) * 24 * Design.u
        y: -flown * 260 * Design.u
        visible: flown < 1
        opacity: 1 - flown
        name: "heart"
        color: Stage.heart
        NumberAnimation { id: rising; target: floater; property: "flown"; from: 0; to: 1; duration: 900; easing.type: Easing.OutQuad }
    }
}
