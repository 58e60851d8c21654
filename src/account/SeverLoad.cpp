#include "account/SeverLoad.h"

#include "account/TokenStore.h"
#include "base/Files.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "engine/Preferences.h"
#include "engine/Scenes.h"
#include "engine/Scripts.h"
#include "engine/widgets/Pictures.h"
#include "shell/MusicSelect.h"
#include "shell/SceneSwitch.h"
#include "webapi/HttpApi.h"
#include "webapi/LocalCache.h"

#include <QCoreApplication>
#include <QDir>
#include <QPointer>
#include <QRandomGenerator>

#include <cmath>

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::LocalCache;
using QK::WebAPI::Client::LoginUser;

static const SceneEntry loginScene{SeverLoad::SceneName, "Account/LoginScene"};
static const PageEntry mePage{"Set", "Account/MePage", Pages::Tab};

static constexpr const char *AgreedKey = "FristLogin";
static constexpr const char *LoginFailedText = "登录失败，请重试";

// What was asked or kept for one user must not reach the next.
static void useFolder(const QString &folder)
{
    if (std::exchange(SeverLoad::LocalAllPaths, folder) != folder) {
        Scripts::get().expireTasks();
        StaticField::userChanged();
        Pictures::get().forgetAll();
    }
    LocalCache::UseFolder(folder);
    SeverLoad::userChanged.raiseThrough([](auto handler) { guarded("user change", handler); });
}

void SeverLoad::setUser(const User &user)
{
    PianoUser = user;
    const QString folder =
        Device::get().dataFolder() + u'/' + QString::fromStdString(base::safeName(user.Telephone.toStdString()));
    if (!QDir().mkpath(folder))
        Debugger::LogError("the user's folder can't be made");
    useFolder(folder);
}

void SeverLoad::clearUser()
{
    PianoUser = {};
    HttpApi::LogOut();
    useFolder({});
}

void SeverLoad::logOut()
{
    TokenStore::forget();
    auto *load = Scenes::get().load(SceneName);
    connect(&Scenes::get(), &Scenes::emptied, load, &SeverLoad::clearUser);
}

void SeverLoad::Start()
{
    if (!Preferences::has(AgreedKey)) {
        MusicSelect::once = true;
        gate = true;
        covered = false;
    } else if (Device::get().reach() == Device::None) {
        covered = false;
        HintShow(NoNetworkText);
    } else {
        runTask("token", Patience, TokenStore::read, [this](auto token) {
            if (token && !token->isEmpty())
                return tokenIsUes(*token);
            covered = false;
            emit changed();
        });
    }
    emit changed();
}

void SeverLoad::Update(double dt)
{
    const int before = TTime(), resetBefore = ForGetTTime();
    codeWait = std::max(0.0, codeWait - dt);
    resetWait = std::max(0.0, resetWait - dt);
    if (TTime() != before || ForGetTTime() != resetBefore)
        emit changed();
}

int SeverLoad::TTime() const { return int(std::ceil(codeWait)); }
int SeverLoad::ForGetTTime() const { return int(std::ceil(resetWait)); }

void SeverLoad::OnSureButton()
{
    Preferences::set(AgreedKey, 10);
    gate = false;
    emit changed();
}

void SeverLoad::OnDisagreeButton() { QCoreApplication::quit(); }

void SeverLoad::HintShow(const QString &text)
{
    hint = text;
    emit changed();
}

void SeverLoad::HintHide() { HintShow({}); }

void SeverLoad::tokenIsUes(const QString &token)
{
    runTask(
        "login", Patience, [token] { return HttpApi::CheckLogin(token); },
        [this](auto result) {
            if (!result || !*result)
                return failLogin(LoginFailedText); // the token may be good all the same
            const auto &reply = **result;
            if (reply.Code == 0 && reply.PAUser)
                return enter(*reply.PAUser);
            HttpApi::LogOut();
            TokenStore::forget();
            failLogin("自动登陆已过期，请重新登录");
        });
}

void SeverLoad::OnLoadingClick()
{
    if (work != Nothing)
        return;
    if (loginTelephone.isEmpty())
        return HintShow("请填写手机号");
    if (loginPassword.isEmpty())
        return HintShow("请填写密码");
    if (!loginAgreed)
        return HintShow("请先同意服务条款");
    work = LoggingIn;
    emit changed();
    LoginUser loginUser;
    loginUser.Telephone = loginTelephone;
    loginUser.Password = loginPassword;
    runTask(
        "login", Patience, [loginUser] { return HttpApi::Login(loginUser); },
        [this](auto result) {
            if (!result || !*result)
                return failLogin(LoginFailedText);
            const auto &reply = **result;
            if (reply.Code == 0 && reply.PAUser) {
                TokenStore::keep(reply.Token);
                return enter(*reply.PAUser);
            }
            if (reply.Msg == "密码错误" || reply.Msg == "用户名/手机号不存在，或者密码不正确。")
                failLogin("账号或密码错误");
            else if (reply.Msg == "用户已被删除")
                failLogin("用户未注册，请先注册");
            else
                failLogin(reply.Code == 0 || reply.Msg.isEmpty() ? LoginFailedText : reply.Msg);
        });
}

void SeverLoad::failLogin(const QString &why)
{
    covered = false;
    work = Nothing;
    HintShow(why);
}

void SeverLoad::enter(const User &user)
{
    setUser(user);
    startRoutine(loadAsync(SceneSwitch::MainScene));
}

void SeverLoad::SetLoadingPercentage(int value)
{
    percent = value;
    emit loadSliderChanged();
}

Routine SeverLoad::loadAsync(QString sceneName)
{
    covered = true;
    emit changed();
    int shown = 0;
    for (const int target = QRandomGenerator::global()->bounded(89); shown < target;) {
        SetLoadingPercentage(++shown);
        co_await nextFrame();
    }
    QPointer<SceneLoad> load = Scenes::get().loadOnTop(sceneName, true);
    connect(load, &SceneLoad::activated, &Scenes::get(), [] { Scenes::get().unload(SceneName); });
    while (load && load->progress() < 0.9) {
        if (shown < int(load->progress() * 100))
            SetLoadingPercentage(++shown);
        co_await nextFrame();
    }
    while (load && shown < 100) {
        SetLoadingPercentage(++shown);
        co_await nextFrame();
    }
    if (load)
        load->allowActivation();
    while (load)
        co_await nextFrame();
    failLogin(NoReplyText); // this scene would be gone if the other had come
}
