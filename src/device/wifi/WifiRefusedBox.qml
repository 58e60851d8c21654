import QtQuick
import Engine
import Media

// What is left of the Wi-Fi set-up when the system refuses to name the network.
Page {
    id: root

    PermissionBox {
        text: "APP当前需要获取您的WLAN，请前往设置打开相对应的权限"
        Component.onCompleted: open()
        onClosed: root.close()
    }
}
