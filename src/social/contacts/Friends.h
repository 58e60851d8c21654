#pragma once
#include "social/contacts/KeptList.h"

/// The friends of the signed-in user and the requests that wait for an answer, kept current by the service's events.
class Friends : public KeptList {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(int freadApplayNoDealSun READ freadApplayNoDealSun NOTIFY requestsChanged)
public:
    static Friends &get();
    static Friends *create(QQmlEngine *, QJSEngine *);

    const QList<im::FriendProfile> &all() const { return m_friends; }
    /// Null for anybody else. The pointer holds until the next change.
    const im::FriendProfile *find(const QString &id) const;
    Q_INVOKABLE bool panduanIsFrend(const QString &id) const { return find(id); }
    /// The remark, or else the nickname. Empty for who is no friend.
    Q_INVOKABLE QString nameOf(const QString &id) const;

    /// The received requests that are not yet answered, the newest first, and their number.
    const QList<im::Pendency> &requests() const { return m_requests; }
    int freadApplayNoDealSun() const { return int(m_requests.size()); }
    ServiceLoad *requestsLoad() { return &m_requestsLoad; }

    /// Asks that user to become a friend. A failure is told to the user; saying that it went well is left to `done`.
    static void sendRequest(const QString &id, const QString &wording, const QString &remark, QObject *owner,
                            std::function<void(bool sent)> done);

signals:
    void requestsChanged();

private:
    Friends();
    void ask() override;
    void clear() override;
    void askRequests();
    void deealGetFriendList(const QList<im::FriendProfile> &friends);
    void put(const im::FriendProfile &entry);
    void dealFrendListDestory(const QString &id);
    void dealFrendApplyList(const QList<im::Pendency> &requests);
    QList<im::Pendency> requestsWithout(const QString &id) const;

    QList<im::FriendProfile> m_friends;
    QHash<QString, qsizetype> m_places; // in m_friends, by user id
    QList<im::Pendency> m_requests;
    ServiceLoad m_requestsLoad{this, [this] { askRequests(); }};
};
