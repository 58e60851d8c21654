import QtQuick
import Engine
import Older

// The video settings of the older live classes.
Sheet {
    id: sheet

    component Choice: Column {
        property alias name: title.text
        property alias choices: bar.choices
        property alias currentIndex: bar.currentIndex
        signal chosen(int index)
        width: parent.width
        spacing: Theme.smallGap

        Label { id: title; color: Theme.inkSoft; font.pixelSize: Theme.small }
        SegmentBar { id: bar; width: parent.width; onChosen: index => parent.chosen(index) }
    }

    onIsOpenChanged: script.changed() // each room and call sets some of them

    LiveVideoSettings { id: script }

    BackHandler { enabled: sheet.isOpen; onBack: sheet.close() }
    PageHeader { id: header; title: "画面设置"; onBack: sheet.close() }
    Column {
        anchors { top: header.bottom; left: parent.left; right: parent.right; margins: Theme.pagePadding }
        spacing: Theme.bigGap

        ListRow { width: parent.width; inset: 0; title: "分辨率"; detail: script.resolutions[script.resolution]; chevron: true; onClicked: sizes.open() }
        Column {
            width: parent.width
            Label { text: "码率 " + script.bitrate + " kbit/s"; color: Theme.inkSoft; font.pixelSize: Theme.small }
            ValueSlider { width: parent.width; from: 40; to: 3000; value: script.bitrate; onMoved: value => script.BitrateSliderValueChanged(value) }
        }
        Choice { name: "每秒帧数"; choices: ["15", "20", "24"]; currentIndex: script.fps; onChosen: index => script.FpsDropDownValueChanged(index) }
        Choice { name: "场景"; choices: ["直播", "视频通话"]; currentIndex: Number(script.isCall); onChosen: index => script.SceneVideoCallToggleValueChanged(index === 1) }
        Choice { name: "角色"; choices: ["主播", "观众"]; currentIndex: Number(script.isAudience); onChosen: index => script.RoleAnchorToggleValueChanged(index === 0) }
        Choice { name: "优先"; choices: ["流畅", "清晰"]; currentIndex: Number(script.isClearPreferred); onChosen: index => index === 0 ? script.PreferSmoothToggleValueChanged(true) : script.PreferClearToggleValueChanged(true) }
        Choice { name: "流控"; choices: ["服务器", "客户端"]; currentIndex: Number(script.isClientControlled); onChosen: index => index === 0 ? script.CtrlServerToggleValueChanged(true) : script.CtrlClientToggleValueChanged(true) }
    }
    ChoiceSheet { id: sizes; title: "分辨率"; choices: script.resolutions; current: script.resolution; onChosen: index => script.ResolutionDropDownValueChanged(index) }
}
