#include "live/tab/LiveUser.h"

#include "account/SeverLoad.h"
#include "works/square/CreatRank.h"
#include "works/square/SqureData.h"

namespace {
constexpr const char *UserTask = "user";
}

void LiveUser::setUserId(const QString &userId)
{
    const qint64 id = userId.toLongLong();
    if (std::exchange(m_userId, id) == id)
        return;
    cancelTask(UserTask);
    const bool isOwn = id == SeverLoad::PianoUser.Id;
    show(isOwn ? SeverLoad::PianoUser : User());
    if (isOwn || id <= 0)
        return;
    auto cached = [folder = SqureData::Paths(), id] { return CreatRank::UserDetailCache.find(folder, id); };
    runTask(UserTask, SeverLoad::Patience, cached, [this](auto user) {
        if (user)
            show(**user);
        UpdateUserMess();
    });
}

void LiveUser::UpdateUserMess()
{
    auto fetch = [folder = SqureData::Paths(), id = m_userId] { return CreatRank::fetchUser(folder, id); };
    runTask(UserTask, SeverLoad::Patience, fetch, [this](auto user) {
        if (user && user->value)
            show(*user->value);
        else if (IntentUser.Id != m_userId && (!user || user->failure == Texts::LoadFailed))
            emit unanswered();
    });
}

void LiveUser::show(const User &user)
{
    IntentUser = user;
    emit changed();
}
