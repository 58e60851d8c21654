import QtQuick
import Engine
import Media

// Says that a permission is missing and leads to the app's settings. Either answer closes it, as in any PromptBox:
// `PermissionBox { id: box }` and box.open(); or bind `isOpen` and lower it in `onClosed`. By default it speaks of
// camera and microphone.
PromptBox {
    id: root
    signal closed()

    title: "需要权限"
    text: "APP需要使用相机和录音功能，请前往设置打开相对应的权限"
    accept: "前往设置"
    refuse: "取消"
    onAccepted: script.OnSure()
    onRefused: script.OnCloes()

    Jurisdiction { id: script; onClosed: root.closed() }
}
