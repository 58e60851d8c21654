#pragma once
#include "engine/RecordList.h"
#include "engine/SceneScript.h"
#include "webapi/Json.h"

struct GroupRow {
    QString groupId, name, face;
    int memberCount = 0;
    bool live = false;
    QK_FIELDS(groupId, name, face, memberCount, live)
};

/// The list of the user's groups, page "GroupListUI".
class groupClick : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(GroupClick)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
public:
    static constexpr const char *PageName = "GroupListUI";

    void Awake() override;

    /// The group's chat takes the place of the list.
    Q_INVOKABLE static void OnCilck(const QString &groupId);

    RecordList<GroupRow> *rows() { return &m_rows; }

private:
    void changeUi();

    RecordList<GroupRow> m_rows;
};
