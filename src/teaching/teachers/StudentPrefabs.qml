import QtQuick
import Engine
import Teaching

// One of a teacher's pupils, with the days that are left of the subscription.
ListRow {
    required property var model
    required property SubscribedStudents list

    person: true
    picture: model.HeaderImg
    title: model.NickName
    note: Qt.formatDate(model.Expires, "yyyy/M/d") + " 到期"
    detail: list.EndTime(model.Expires)
}
