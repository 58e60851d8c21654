pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account
import People

// The profile's fields, and their sheets.
Page {
    id: page

    EditData {
        id: edits
        onBirthdayShown: (year, month, day) => wheel.show(year, month, day)
    }

    Flickable {
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
        contentHeight: column.height + 2 * Theme.bigGap
        clip: true
        Column {
            id: column
            y: Theme.bigGap
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(parent.width - 2 * Theme.pagePadding, Theme.column)
            spacing: Theme.gap

            Item {
                width: parent.width
                height: avatar.height + Theme.gap
                RoundPicture {
                    id: avatar
                    objectName: "avatar"
                    anchors.horizontalCenter: parent.horizontalCenter
                    size: 300 * Design.u
                    ground: Theme.accentSoft
                    address: CurrentUser.head
                }
                Rectangle {
                    anchors { right: avatar.right; bottom: avatar.bottom }
                    width: Math.round(96 * Design.u)
                    height: width
                    radius: width / 2
                    color: Theme.accent
                    border { color: Theme.paper; width: 3 * Theme.hairline }
                    Icon { anchors.centerIn: parent; name: "camera"; size: 48 * Design.u; color: Theme.accentInk }
                }
                PressArea { anchors.fill: avatar; radius: avatar.radius; onClicked: avatarSheet.open() }
            }
            Card {
                width: parent.width
                padding: 0
                Column {
                    width: parent.width
                    FieldRow { title: "昵称"; value: CurrentUser.name; onClicked: edits.OnClick0Events(EditData.NickName) }
                    FieldRow { title: "简介"; value: CurrentUser.summary; onClicked: edits.OnClick0Events(EditData.Summary) }
                    FieldRow { title: "性别"; value: CurrentUser.gender; onClicked: edits.OnClick0Events(EditData.Gender) }
                    FieldRow { title: "生日"; value: CurrentUser.birthday; onClicked: edits.OnClick0Events(EditData.Birthday) }
                    FieldRow { title: "地区"; value: CurrentUser.place; onClicked: edits.OnClick0Events(EditData.Address) }
                    FieldRow { title: "学校"; value: CurrentUser.school; line: false; onClicked: edits.OnClick0Events(EditData.School) }
                }
            }
            Card {
                width: parent.width
                padding: 0
                Column {
                    width: parent.width
                    FieldRow { title: "手机号"; value: CurrentUser.telephone; chevron: false; enabled: false; color: Theme.ink }
                    ListRow {
                        width: parent.width
                        inset: Theme.gap
                        title: "修改密码"
                        chevron: true
                        line: false
                        onClicked: edits.OnClick0Events(EditData.Password)
                    }
                }
            }
        }
    }
    PageHeader { id: header; title: "编辑资料"; onBack: page.close() }

    AvatarSheet { id: avatarSheet; onChosen: edits.OnAlbumSelectClick() }
    LinePanel {
        script: edits
        sheet: EditData.NickName
        title: "昵称"
        placeholder: "大家怎么称呼你"
        stored: CurrentUser.name
        onSave: edits.OnSaveNameClick(typed)
    }
    LinePanel {
        script: edits
        sheet: EditData.School
        title: "学校"
        placeholder: "你在哪所学校"
        stored: CurrentUser.school
        onSave: edits.OnSaveSchool(typed)
    }
    FieldPanel {
        script: edits
        sheet: EditData.Summary
        title: "简介"
        onOpening: {
            summary.text = CurrentUser.summary
            summary.cursorPosition = summary.text.length
            summary.forceActiveFocus()
        }
        onSave: edits.OnSaveBriefClick(summary.text)
        InputArea { id: summary; width: parent.width; placeholder: "介绍一下自己" }
    }
    FieldPanel {
        script: edits
        sheet: EditData.Gender
        title: "性别"
        onSave: edits.OnSexClick3()
        Column {
            id: genders
            width: parent.width
            Repeater {
                model: ["女", "男", "不展示"]
                ListRow {
                    id: gender
                    required property int index
                    required property string modelData
                    width: genders.width
                    inset: Theme.smallGap
                    title: modelData
                    mark: index === edits.genderChoice
                    line: index < 2
                    onClicked: edits.OnSexClick0(index)
                    Icon { visible: gender.mark; name: "check"; color: Theme.accent }
                }
            }
        }
    }
    FieldPanel {
        script: edits
        sheet: EditData.Birthday
        title: "生日"
        onSave: edits.OnBirthDayClick()
        DateWheel { id: wheel; objectName: "birthdayWheel"; width: parent.width }
    }
    RegionPanel { script: edits }
    FieldPanel {
        id: password
        script: edits
        sheet: EditData.Password
        title: "修改密码"
        onOpening: {
            oldInput.text = newInput.text = ""
            oldInput.uncovered = newInput.uncovered = false
            oldInput.begin()
        }
        onSave: edits.OnSavePassClick(oldInput.text, newInput.text)
        InputField { id: oldInput; width: parent.width; kind: "password"; label: "旧密码"; placeholder: "请输入旧密码"; next: newInput }
        InputField {
            id: newInput
            width: parent.width
            kind: "password"
            label: "新密码"
            placeholder: "字母、数字或下划线"
            onSubmitted: password.save()
        }
    }
}
