import QtQuick
import Engine

// Year, month and day as three wheels that start at today. `range`: Calendar.UpToToday (a birthday) or
// Calendar.FromToday (a deadline). Scripts read the choice from the statics of Calendar.
Item {
    id: root
    property alias range: script.range
    readonly property alias year: script.year
    readonly property alias month: script.month
    readonly property alias day: script.day

    /// To a date that was chosen before.
    function show(year: int, month: int, day: int) { script.show(year, month, day) }

    implicitWidth: 960 * Design.u
    implicitHeight: 11 * Math.round(96 * Design.u)

    Calendar { id: script }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width
        height: parent.height / 11
        radius: Theme.smallRadius
        color: Theme.accentSoft
    }
    Row {
        DateAll { width: root.width / 3; height: root.height; unit: "年"; texts: script.yearList; onStepped: steps => script.step(Calendar.Year, steps) }
        DateAll { width: root.width / 3; height: root.height; unit: "月"; texts: script.monthList; onStepped: steps => script.step(Calendar.Month, steps) }
        DateAll { width: root.width / 3; height: root.height; unit: "日"; texts: script.dayList; onStepped: steps => script.step(Calendar.Day, steps) }
    }
}
