#include "account/UserSession.h"

#include "account/TokenStore.h"
#include "base/Files.h"
#include "base/Guarded.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "engine/Scripts.h"
#include "engine/Statics.h"
#include "engine/widgets/Pictures.h"
#include "webapi/HttpApi.h"
#include "webapi/LocalCache.h"

#include <QDir>

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::LocalCache;

// What was asked or kept for one user must not reach the next.
static void useFolder(const QString &folder)
{
    if (std::exchange(UserSession::LocalAllPaths, folder) != folder) {
        Scripts::get().expireTasks();
        StaticField::userChanged();
        Pictures::get().forgetAll();
    }
    LocalCache::UseFolder(folder);
    UserSession::userChanged.raiseThrough([](auto handler) { guarded("user change", handler); });
}

void UserSession::setUser(const User &user)
{
    PianoUser = user;
    const QString folder =
        Device::get().dataFolder() + u'/' + QString::fromStdString(base::safeName(user.Telephone.toStdString()));
    if (!QDir().mkpath(folder))
        Debugger::LogError("the user's folder can't be made");
    useFolder(folder);
}

void UserSession::clearUser()
{
    PianoUser = {};
    HttpApi::LogOut();
    useFolder({});
}

SceneLoad *UserSession::logOut()
{
    TokenStore::forget();
    auto *load = Scenes::get().load(SceneName);
    QObject::connect(&Scenes::get(), &Scenes::emptied, load, &UserSession::clearUser);
    return load;
}
