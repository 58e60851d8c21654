#pragma once
#include "engine/Statics.h"
#include "older/comments/OlderComment.h"
#include "older/comments/ReplyComData.h"

/// The row of a comment on a work.
class CreatPrefab : public OlderComment {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant record READ record WRITE setRecord NOTIFY changed) // a ReviewData
public:
    static inline UserStatic<ReviewData> CreatePerson; ///< the comment whose replies are opened

    void SetItemData(const ReviewData &itemData);
    Q_INVOKABLE void ReplyClick();
    Q_INVOKABLE void OnRemoveCommClick();
    Q_INVOKABLE void OnComLiveClick() { toggleLike(); }

    QVariant record() const { return QVariant::fromValue(m_comment); }
    void setRecord(const QVariant &record) { SetItemData(record.value<ReviewData>()); }
};

/// The row of a reply to a comment.
class ComToCom : public OlderComment {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant record READ record WRITE setRecord NOTIFY changed) // a ReplyComData
    Q_PROPERTY(QString sheet MEMBER m_sheet)                               // in which the reply is stored
public:
    Q_INVOKABLE void OnGiveLiveClick();
    Q_INVOKABLE void OnRemoveClick();

    QVariant record() const { return QVariant::fromValue(m_reply); }
    void setRecord(const QVariant &record);

private:
    ReplyComData m_reply;
    QString m_sheet;
};
