#pragma once
#include "social/contacts/ServiceScript.h"

/// The script of a page about one of the user's groups. It follows the group's changes, and is finished when the user is
/// no longer in it.
class GroupScript : public ServiceScript {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString groupId READ groupId WRITE setGroupId NOTIFY groupChanged)
    Q_PROPERTY(QString name READ name NOTIFY groupChanged)
    Q_PROPERTY(QString face READ face NOTIFY groupChanged)
    Q_PROPERTY(QString introduction READ introduction NOTIFY groupChanged)
    Q_PROPERTY(QString notification READ notification NOTIFY groupChanged)
    Q_PROPERTY(bool isMember READ isMember NOTIFY groupChanged)
    Q_PROPERTY(bool isOwner READ isOwner NOTIFY groupChanged)
    /// The owner and the admins edit the group and remove members.
    Q_PROPERTY(bool canManage READ canManage NOTIFY groupChanged)
public:
    void Awake() override;

    QString groupId() const { return m_group.id; }
    void setGroupId(const QString &id);
    QString name() const { return m_group.name; }
    QString face() const { return m_group.face; }
    QString introduction() const { return m_group.introduction; }
    QString notification() const { return m_group.notification; }
    bool isMember() const { return m_group.myRole != im::Role::None; }
    bool isOwner() const { return m_group.myRole == im::Role::Owner; }
    bool canManage() const { return m_group.myRole >= im::Role::Admin; }

signals:
    void groupChanged();

protected:
    const im::Group &group() const { return m_group; }

private:
    void followGroups();

    im::Group m_group;
};
