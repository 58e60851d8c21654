#pragma once
#include "messaging/IMSDK.h"
#include "testing/School.h"

/// A further person at the messaging service of a School, without an app: a signed-in client in the test's own process.
///
///     School school({.messaging = true});
///     Peer teacher(school, "13800000001");
///     teacher.say(im::Conv::user("100000003"), "你好");
///     auto members = teacher.ask<QList<im::Member>>([&](auto then) { teacher.im.GroupGetMemberInfoList(id, then); });
///
/// While an answer is awaited, the school's frames go on. It uploads files under the school's login.
class Peer {
public:
    /// A sample account's telephone, or the id of an account that only messaging knows. Returns when signed in.
    Peer(School &school, const QString &telephoneOrId, const QString &nickName = {});

    template <class T = im::Nothing, class Call> im::Answer<T> ask(Call call)
    {
        std::optional<im::Answer<T>> answer;
        QObject asker;
        call(im::Then<T>{&asker, [&](const im::Answer<T> &given) { answer = given; }});
        m_school.waitInRealTime([&] { return answer.has_value(); });
        return answer.value_or(im::Answer<T>{im::TimedOut});
    }
    im::Answer<im::Message> send(const im::Conv &conv, const im::Element &element, bool onlineOnly = false);
    /// Typed text.
    im::Answer<im::Message> say(const im::Conv &conv, const QString &text);

    IMSDK im;
    QList<im::Message> received; ///< own stored messages too

private:
    School &m_school;
};
