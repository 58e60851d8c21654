#pragma once
#include "social/contacts/FiledFriends.h"
#include "social/contacts/ServiceLoad.h"

/// The friend picker, page "FriendPicker". With a `groupId` it invites into that group, and leaves its members out;
/// without one it makes a new group.
class GroupAddmenberClick : public FiledFriends {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString groupId MEMBER m_groupId NOTIFY groupIdChanged)
    /// User ids, from the last row to the first.
    Q_PROPERTY(QStringList chosen READ chosen NOTIFY chosenChanged)
public:
    /// The name of a new group: those of the names that fit, each with a dot, and two more dots.
    static QString nameFrom(const QStringList &names);

    void Awake() override;

    Q_INVOKABLE void onclick(const QString &userId);
    /// Creates or invites.
    Q_INVOKABLE void CrateGroup();
    void reload() override;

    QStringList chosen() const;
    QString state() const override;

signals:
    void groupIdChanged();
    void chosenChanged();

private:
    bool isAdd() const { return !m_groupId.isEmpty(); }
    bool isListed(const QString &userId) const override;
    void askMembers();
    void create();

    QString m_groupId;
    QSet<QString> m_marked, m_memberIds;
    ServiceLoad m_members{this, [this] { askMembers(); }};
};
