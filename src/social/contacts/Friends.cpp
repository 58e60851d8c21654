#include "social/contacts/Friends.h"

#include "shell/EditorPages.h"

#include <QJSEngine>

Friends &Friends::get()
{
    static Friends friends;
    return friends;
}

Friends *Friends::create(QQmlEngine *, QJSEngine *)
{
    QJSEngine::setObjectOwnership(&get(), QJSEngine::CppOwnership);
    return &get();
}

Friends::Friends()
{
    const IMSDK *service = &IMSDK::get();
    connect(service, &IMSDK::OnAddFriend, this, &Friends::put);
    connect(service, &IMSDK::UpdateFriendProfile, this, [this](const im::FriendProfile &entry) {
        if (panduanIsFrend(entry.profile.id))
            put(entry);
    });
    connect(service, &IMSDK::OnDeleteFriend, this, &Friends::dealFrendListDestory);
    connect(service, &IMSDK::FriendAddRequest, this,
            [this](const im::Pendency &request) { dealFrendApplyList(QList{request} + requestsWithout(request.from.id)); });
    connect(service, &IMSDK::FriendApplicationListDeleted, this,
            [this](const QString &id) { dealFrendApplyList(requestsWithout(id)); });
    startAnew();
}

void Friends::ask()
{
    m_requestsLoad.reload();
    IMSDK::get().FriendshipGetFriendProfileList(m_load.then<QList<im::FriendProfile>>([this](const auto &friends) {
        deealGetFriendList(friends);
        emit changed();
        return !friends.isEmpty();
    }));
}

void Friends::askRequests()
{
    IMSDK::get().FriendshipGetPendencyList(m_requestsLoad.then<QList<im::Pendency>>([this](const auto &requests) {
        dealFrendApplyList(requests);
        return !requests.isEmpty();
    }));
}

void Friends::clear()
{
    m_requestsLoad.reset();
    deealGetFriendList({});
    dealFrendApplyList({});
}

const im::FriendProfile *Friends::find(const QString &id) const
{
    const auto place = m_places.constFind(id);
    return place == m_places.cend() ? nullptr : &m_friends[*place];
}

QString Friends::nameOf(const QString &id) const
{
    const auto *entry = find(id);
    return entry ? entry->showName() : QString();
}

void Friends::deealGetFriendList(const QList<im::FriendProfile> &friends)
{
    m_friends = friends;
    m_places.clear();
    for (qsizetype place = 0; place < friends.size(); ++place)
        m_places.insert(friends[place].profile.id, place);
}

void Friends::put(const im::FriendProfile &entry)
{
    if (const auto place = m_places.constFind(entry.profile.id); place != m_places.cend()) {
        m_friends[*place] = entry;
    } else {
        m_places.insert(entry.profile.id, m_friends.size());
        m_friends.append(entry);
    }
    noteChange(false);
}

void Friends::dealFrendListDestory(const QString &id)
{
    auto rest = m_friends;
    rest.removeIf([&](const im::FriendProfile &entry) { return entry.profile.id == id; });
    deealGetFriendList(rest);
    noteChange(rest.isEmpty());
}

void Friends::dealFrendApplyList(const QList<im::Pendency> &requests)
{
    m_requests = requests;
    if (m_requestsLoad.hasValue())
        m_requestsLoad.setEmpty(requests.isEmpty());
    emit requestsChanged();
}

QList<im::Pendency> Friends::requestsWithout(const QString &id) const
{
    auto rest = m_requests;
    rest.removeIf([&](const im::Pendency &request) { return request.from.id == id; });
    return rest;
}

void Friends::sendRequest(const QString &id, const QString &wording, const QString &remark, QObject *owner,
                          std::function<void(bool)> done)
{
    auto answered = [owner = QPointer(owner), done](const im::Answer<bool> &answer) {
        if (!answer)
            EditorPages::OnProtmptPageShow(IMSDK::explain(answer));
        if (owner && done)
            done(bool(answer));
    };
    IMSDK::get().FriendshipAddFriend(id, wording, remark, {&get(), answered});
}
