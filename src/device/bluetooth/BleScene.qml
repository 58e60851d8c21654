pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device

// The Bluetooth LE devices around, scene "ble". A tap on one offers the sensor tools.
Scene {
    id: root

    BleDevices { id: script }
    BackHandler { onBack: script.close() }

    PageHeader {
        id: header
        title: "蓝牙设备"
        onBack: script.close()
        Item {
            width: Theme.touch
            height: Theme.touch
            Spinner { anchors.centerIn: parent; visible: script.scanning && list.count > 0; size: 60 * Design.u }
            IconButton { anchors.centerIn: parent; visible: !script.scanning; icon: "refresh-cw"; hint: "重新搜索"; onClicked: script.OnScan() }
        }
    }
    ListView {
        id: list
        anchors { fill: parent; topMargin: header.height }
        bottomMargin: Theme.bigGap
        clip: true
        model: script.devices
        delegate: ListRow {
            id: row
            required property string name
            required property string address
            width: list.width
            icon: "bluetooth"
            title: name || "未命名的设备"
            note: address
            chevron: true
            onClicked: {
                device.OnPeripheralSelected()
                tools.title = title
                tools.open()
            }
            CentralPeripheralButtonScript { id: device; name: row.name; address: row.address }
        }
    }
    StateView {
        anchors.topMargin: header.height
        state: script.listState
        loadingText: "正在寻找蓝牙设备…"
        emptyIcon: "bluetooth-searching"
        emptyText: "附近没有蓝牙设备，请检查钢琴是否开机"
        emptyButton: "重新搜索"
        failedIcon: "bluetooth-off"
        failedText: "这台设备没有蓝牙，或者蓝牙没有打开"
        onRetry: script.OnScan()
    }
    ChoiceSheet {
        id: tools
        choices: ["传感器校准", "校准控制台", "力度调试"] // in the order of BleDevices.Tool
        onChosen: index => script.openTool(index)
    }
}
