#pragma once
#include "engine/SceneScript.h"

/// What the user can do about one member of a class, on that member's card.
class MemberActions : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int myRole MEMBER MySelfRole NOTIFY changed) // in the group of the class; 0 until it is known
    Q_PROPERTY(QString userId MEMBER UserID NOTIFY changed)
    Q_PROPERTY(bool isSelf READ isSelf NOTIFY changed)
    Q_PROPERTY(bool isAnchor READ isAnchor NOTIFY changed)
    Q_PROPERTY(bool isFriend READ isFriend NOTIFY changed)
    Q_PROPERTY(bool asking READ isAsking NOTIFY changed)
    Q_PROPERTY(QStringList management READ MemberManagement NOTIFY changed)
public:
    enum Role { Member = 200, Administrator = 300, Owner = 400 };
    Q_ENUM(Role)

    /// A head was tapped: the card is for this user now.
    Q_INVOKABLE void OnHeadDatumClick(const QString &userId, int role);
    /// Opens the user's page.
    Q_INVOKABLE void OnDatumHeadCLick();
    Q_INVOKABLE void AddFriend();
    Q_INVOKABLE void InformerUser();
    /// An entry of MemberManagement(). The messaging service offers neither roles nor muting for a class yet.
    Q_INVOKABLE static void Management();

    bool isSelf() const;
    bool isAnchor() const { return GroupValue == Owner; }
    bool isFriend() const;
    bool isAsking() const { return m_asked.contains(UserID); }
    /// The entries of the menu that those who run the class have; empty for everybody else.
    QStringList MemberManagement() const;

    void Awake() override;

signals:
    void changed();
    void cardWanted();

private:
    int MySelfRole = 0;
    QString UserID;
    int GroupValue = 0;  // that user's role
    QStringList m_asked; // friend requests that are on their way
};
