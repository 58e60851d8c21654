import QtQuick
import Engine

// One homework in a teacher's tabs: its name, its newest hand-in, and how many wait for a comment.
ListRow {
    id: root
    required property var model

    person: true
    picture: model.HeaderImg
    title: model.Content
    note: Qt.formatDateTime(model.CreateTime, "M/d HH:mm") + " · " + model.NickName + (model.SubmitCount > 1 ? " 等" + model.SubmitCount + "份" : "")
    detail: model.UncorrectedCount > 0 ? "" : "批改完成"
    chevron: true

    Badge { count: root.model.UncorrectedCount }
}
