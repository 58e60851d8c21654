import QtQuick
import Engine

// What a tap on one's own avatar offers.
ChoiceSheet {
    title: "更换头像"
    choices: ["从图库选择"]
}
