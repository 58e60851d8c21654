import QtQuick
import Engine
import Shell
import Teaching

// A teacher's terms: the switch, the trial and the monthly price of each plan.
Page {
    id: root

    component Price: InputField {
        width: Math.floor((parent.width - Theme.gap) / 2)
        kind: "whole"
        maximumLength: 5
        placeholder: "0"
        Label { text: "元/月"; rightPadding: Theme.gap; color: Theme.inkFaint; font.pixelSize: Theme.small }
    }

    TeacherTerms { id: script }
    PageHeader { id: header; title: "订阅设置"; onBack: script.OnCloseSubscribeManger() }

    KeyboardRoom {
        anchors { fill: parent; topMargin: header.height }
        clip: true
        form: terms
        Column {
            id: terms
            x: Theme.pagePadding
            y: Theme.gap
            width: root.width - 2 * x
            spacing: Theme.gap
            visible: script.load.state === "ready"

            Card {
                width: parent.width
                padding: 0
                ListRow {
                    width: parent.width
                    inset: Theme.gap
                    line: false
                    title: "开放订阅"
                    note: script.Subscribe ? "学员可以在云培训里找到你" : "不接受新申请，已有的订阅不变"
                    Toggle { objectName: "subscribeSwitch"; enabled: !script.saving; checked: script.Subscribe; onToggled: on => script.SubscribeOnOff(on) }
                }
            }
            Label { topPadding: Theme.smallGap; text: "价格与试用"; strong: true }
            Grid {
                width: parent.width
                columns: 2
                spacing: Theme.gap
                Price { id: month; objectName: "monthPrice"; label: "一个月"; next: quarter; text: script.MonthPrice; onEdited: script.MonthPrice = month.text }
                Price { id: quarter; label: "三个月"; next: halfYear; text: script.QuarterPrice; onEdited: script.QuarterPrice = quarter.text }
                Price { id: halfYear; label: "半年"; next: year; text: script.HalfYearPrice; onEdited: script.HalfYearPrice = halfYear.text }
                Price { id: year; label: "一年"; text: script.YearPrice; onEdited: script.YearPrice = year.text }
            }
            TickBox { text: "七天免费试用"; checked: script.SevenFeer; onToggled: on => script.SevenFeer = on }
            Label { width: parent.width; text: "价格只用于展示，应用内不收取费用。"; color: Theme.inkFaint; font.pixelSize: Theme.small; wrapMode: Text.Wrap }
            PushButton { width: parent.width; text: "保存"; busy: script.saving; onClicked: script.save() }
        }
        LoadView { load: script.load }
    }
}
