#pragma once
#include "engine/RecordList.h"
#include "engine/SceneScript.h"
#include "messaging/Records.h"

struct FoundFriend {
    QString userId, name, face;
    QString match; ///< what holds the text, unless that is the name shown
    QK_FIELDS(userId, name, face, match)
};

/// The page "Sousuo": finds friends by a part of their id or nickname. Case counts, and remarks are not searched.
class FriendSearch : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *results READ results CONSTANT)
public:
    static constexpr const char *PageName = "Sousuo";

    void Awake() override;

    Q_INVOKABLE void Changed_Value(const QString &text);
    /// A tap on a result: the friend's card takes the place of the search.
    Q_INVOKABLE static void click(const QString &userId);

    RecordList<FoundFriend> *results() { return &m_results; }

private:
    QString m_text;
    RecordList<FoundFriend> m_results;
};
