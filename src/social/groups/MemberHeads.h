#pragma once
#include "engine/RecordList.h"
#include "messaging/Records.h"

#include <QtQml/qqmlregistration.h>

struct MemberHead {
    qint64 UserID = 0;
    QString friendRemark; ///< the name card in the group; the service has none, so it is empty
    QString Nickname, faceUrl;
    int role = 0;
    QString JoinTime; ///< seconds since 1970, in decimal
    QK_FIELDS(UserID, friendRemark, Nickname, faceUrl, role, JoinTime)
};

/// The heads in a live room's strip: `MemberHeads { groupId: room.id }`, then refresh() after joining and from time to
/// time. Each answer replaces the strip with the six who joined last, the newest first, and never the owner.
class MemberHeads : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString groupId READ groupId WRITE setGroupId NOTIFY groupIdChanged)
    Q_PROPERTY(QAbstractItemModel *heads READ heads CONSTANT)
    Q_PROPERTY(int myRole READ myRole NOTIFY membersChanged)
public:
    static constexpr int MostHeads = 6;
    using QObject::QObject;

    QString groupId() const { return m_groupId; }
    /// Another room, or none, starts without heads.
    void setGroupId(const QString &id);
    /// Asks for those who joined last. A failure leaves the strip as it is.
    Q_INVOKABLE void refresh();
    /// Takes members of the room, the last and the user among them, in the order of their joining.
    void DealGroupMenberList(const QList<im::Member> &members);

    RecordList<MemberHead> *heads() { return &m_heads; }
    /// 200, 300 or 400; 0 until an answer has named the user.
    int myRole() const { return m_myRole; }

signals:
    void groupIdChanged();
    void membersChanged();

private:
    QString m_groupId;
    RecordList<MemberHead> m_heads;
    int m_myRole = 0;
};
