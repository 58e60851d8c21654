import QtQuick
import Engine
import Library
import Shell

Page {
    LibraryPages {}
    ComingPage {
        title: "曲库"
        text: "在这里找到想弹的曲子和教材，\n收藏它们，随时练习。"
        lit: 2
    }
}
