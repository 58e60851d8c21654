import QtQuick
import Engine
import Workshop

// A button for each permission.
Page {
    id: page

    PermissionsStateExample { id: script }

    PageHeader { title: "权限测试"; onBack: page.close() }
    Column {
        anchors.centerIn: parent
        width: 720 * Design.u
        spacing: Theme.gap
        PushButton { width: parent.width; kind: "plain"; icon: "mic"; text: "麦克风权限"; onClicked: script.GetMicrophonePermissionState() }
        PushButton { width: parent.width; kind: "plain"; icon: "camera"; text: "相机权限"; onClicked: script.GetCameraPermissionState() }
        PushButton { width: parent.width; kind: "plain"; icon: "images"; text: "读取相册权限"; onClicked: script.GetReadPhotoPermissionState() }
        PushButton { width: parent.width; kind: "plain"; icon: "image-plus"; text: "写入相册权限"; onClicked: script.GetWritePhotoPermissionState() }
        PushButton { width: parent.width; icon: "settings"; text: "打开应用设置"; onClicked: script.OpenAppSettings() }
    }
}
