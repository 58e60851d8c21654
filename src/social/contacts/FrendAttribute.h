#pragma once
#include "social/contacts/ServiceScript.h"

/// The card of a user, page "FrendAttributeUI": for a friend with chat, remark and deletion, else with the way to ask.
class FrendAttribute : public ServiceScript {
    Q_OBJECT
    QML_ELEMENT
    /// An im::Profile. For a friend, what Friends knows comes before it.
    Q_PROPERTY(QVariant profile READ profile WRITE setProfile NOTIFY changed)
    Q_PROPERTY(QString userId READ userId NOTIFY changed)
    Q_PROPERTY(QString nickname READ nickname NOTIFY changed)
    Q_PROPERTY(QString remark READ remark NOTIFY changed)
    Q_PROPERTY(QString face READ face NOTIFY changed)
    Q_PROPERTY(Relation relation READ relation NOTIFY changed)
public:
    static constexpr const char *PageName = "FrendAttributeUI";

    /// Opens the card of any user, or tells why not; neither if another card is wanted by then or another page has come to
    /// the top. `done` comes in all cases, unless `owner` is gone; the card then stays closed too.
    static void GetFriendInfo(const QString &id, QObject *owner = &IMSDK::get(), std::function<void(bool found)> done = {});
    /// The same for a profile that is at hand.
    static void DealFriendInfo(const im::Profile &profile);

    enum Relation { Nobody, Myself, Stranger, Friend };
    Q_ENUM(Relation)

    void Awake() override;

    Q_INVOKABLE void statrChatClick();
    /// An empty remark brings the nickname back.
    Q_INVOKABLE void ChangeFrendInfo(const QString &remark);
    Q_INVOKABLE void btnDeleteFriend();

    QVariant profile() const { return QVariant::fromValue(m_user.profile); }
    void setProfile(const QVariant &profile);
    QString userId() const { return m_user.profile.id; }
    QString nickname() const { return m_user.profile.nickName; }
    QString remark() const { return m_user.remark; }
    QString face() const { return m_user.profile.face; }
    Relation relation() const;

signals:
    void changed();
    void remarkSaved();

private:
    void followFriends();

    im::FriendProfile m_user;
};
