#include "social/contacts/FrendAttribute.h"

#include "engine/Pages.h"
#include "social/contacts/Friends.h"
#include "social/game6manger.h"

static const PageEntry friendCardPage{FrendAttribute::PageName, "Social/FriendPage"};

void FrendAttribute::GetFriendInfo(const QString &id, QObject *owner, std::function<void(bool)> done)
{
    static int taps = 0;
    auto answered = [done, tap = ++taps, tappedOn = QPointer(Pages::get().top())](const im::Answer<im::FriendProfile> &answer) {
        const bool isAwaited = tap == taps && Pages::get().top() == tappedOn;
        if (isAwaited && answer)
            DealFriendInfo(answer.data.profile);
        else if (isAwaited)
            EditorPages::OnProtmptPageShow(IMSDK::explain(answer));
        if (done)
            done(isAwaited && answer);
    };
    if (const auto *known = Friends::get().find(id))
        answered({im::Ok, {}, *known});
    else if (IMSDK::get().GetLoginStatus() == IMSDK::Status::Offline) // a card must not spring open long after the tap
        answered({im::TimedOut, {}, {}});
    else
        IMSDK::get().FriendshipGetFriendsInfo(id, {owner, answered});
}

void FrendAttribute::DealFriendInfo(const im::Profile &profile)
{
    Pages::get().open(PageName, {{"profile", QVariant::fromValue(profile)}});
}

void FrendAttribute::Awake() { connect(&Friends::get(), &Friends::changed, this, &FrendAttribute::followFriends); }

void FrendAttribute::setProfile(const QVariant &profile)
{
    m_user.profile = profile.value<im::Profile>();
    followFriends();
}

void FrendAttribute::followFriends()
{
    const auto *known = Friends::get().find(userId());
    m_user = known ? *known : im::FriendProfile{m_user.profile, {}, false};
    emit changed();
}

FrendAttribute::Relation FrendAttribute::relation() const
{
    if (userId().isEmpty())
        return Nobody;
    if (userId() == IMSDK::get().userid())
        return Myself;
    return Friends::get().panduanIsFrend(userId()) ? Friend : Stranger;
}

void FrendAttribute::statrChatClick() { game6manger::statrChat(im::Conv::user(userId()), m_user.showName()); }

void FrendAttribute::ChangeFrendInfo(const QString &remark)
{
    if (!isBusy())
        IMSDK::get().FriendshipModifyFriendProfile(userId(), remark.trimmed(), whenDone([this] { emit remarkSaved(); }));
}

void FrendAttribute::btnDeleteFriend()
{
    if (isBusy())
        return;
    IMSDK::get().FriendshipDeleteFriend(userId(), whenDone([this] {
                                            if (game6manger::openChat() == im::Conv::user(userId()))
                                                game6manger::ChatCloes();
                                            sayDone("已删除好友");
                                            emit finished();
                                        }));
}
