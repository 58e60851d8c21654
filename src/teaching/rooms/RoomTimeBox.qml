import QtQuick
import Engine
import Teaching

// The editor of a room's daily window: two pairs of looping wheels.
PromptBox {
    id: root
    signal chosen(int startHour, int startMinute, int endHour, int endMinute)

    function edit(parts) {
        startHour.turnTo(parts[0])
        startMinute.turnTo(parts[1])
        endHour.turnTo(parts[2])
        endMinute.turnTo(parts[3])
        open()
    }

    component Wheel: WheelPicker {
        required property int period
        readonly property int value: SelectTime.valueAt(currentIndex, period)
        function turnTo(wanted: int) { currentIndex = SelectTime.rowOf(wanted, period) }
        width: 160 * Design.u
        model: SelectTime.rowCount(period)
        textOf: row => SelectTime.textAt(row, period)
    }
    component Between: Label {
        anchors.verticalCenter: parent.verticalCenter
        horizontalAlignment: Text.AlignHCenter
        width: 40 * Design.u
        text: ":"
        color: Theme.inkSoft
    }

    title: "开放时间"
    refuse: "取消"
    onAccepted: chosen(startHour.value, startMinute.value, endHour.value, endMinute.value)

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        Wheel { id: startHour; period: 24 }
        Between {}
        Wheel { id: startMinute; period: 60 }
        Between { width: 110 * Design.u; text: "至" }
        Wheel { id: endHour; period: 24 }
        Between {}
        Wheel { id: endMinute; period: 60 }
    }
}
