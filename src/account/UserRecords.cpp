#include "account/UserRecords.h"

#include "engine/Device.h"
#include "webapi/HttpApi.h"

Fetched<UserRecords::User> UserRecords::fetchUser(const QString &folder, qint64 userId)
{
    const auto user = recordIn(QK::WebAPI::Client::HttpApi::GetUserInfo(userId));
    if (user.value)
        UserDetailCache.keep(folder, *user.value);
    return user;
}

std::function<Fetched<UserRecords::User>()> UserRecords::userWork(qint64 userId)
{
    return [folder = recordFolder(), userId, offline = Device::get().reach() == Device::None] {
        if (const auto cached = UserDetailCache.find(folder, userId))
            return Fetched<User>(cached);
        return offline ? Fetched<User>::failed("请检查网络") : fetchUser(folder, userId);
    };
}
