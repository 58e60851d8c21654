#include "account/me/ProfileChanges.h"

#include "account/SetAlls.h"
#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "shell/EditorPages.h"
#include "shell/HomeServices.h"
#include "shell/MusicSelect.h"
#include "webapi/HttpApi.h"

using QK::WebAPI::Client::HttpApi;

static const HomeService<ProfileChanges> profileChangesService;

static ProfileChanges::Outcome unansweredChange() { return {ProfileChanges::Outcome::Failed, "保存失败，请重试"}; }

template <class Reply> static ProfileChanges::Outcome outcomeOf(const Reply &reply)
{
    if (reply && reply->Code == 0)
        return {ProfileChanges::Outcome::Saved};
    if (reply && !reply->Msg.isEmpty())
        return {ProfileChanges::Outcome::Failed, reply->Msg};
    return unansweredChange();
}

ProfileChanges::ProfileChanges()
{
    s_instance = this;
    keep(SeverLoad::userChanged.subscribe([this] {
        m_requests.clear();
        ++m_session;
    }));
}

ProfileChanges::~ProfileChanges()
{
    if (s_instance == this)
        s_instance = nullptr;
}

void ProfileChanges::save(QObject *asker, Change change, Done done)
{
    auto send = [change](BaseUser user) {
        change(user);
        return outcomeOf(HttpApi::UpdateUserInfo(user));
    };
    auto commit = [change] {
        auto &user = SeverLoad::PianoUser;
        const BaseUser before = user;
        change(user);
        if (user.HeaderImg != before.HeaderImg)
            user.HeaderThumImg = {}; // of the last face
        changed.raise();
        if (user.HeaderImg != before.HeaderImg)
            MusicSelect::isHeadUpdate = true;
        if (user.NickName != before.NickName || user.HeaderImg != before.HeaderImg)
            messagingProfileChanged.raise(
                {user.NickName, user.HeaderImg.isEmpty() ? QString() : HttpApi::resolve(user.HeaderImg)});
    };
    enqueue({send, commit, asker, std::move(done)});
}

void ProfileChanges::changePassword(QObject *asker, const QString &oldPassword, const QString &newPassword, Done done)
{
    auto send = [oldPassword, newPassword](const BaseUser &) {
        QK::WebAPI::Client::LoginUser loginUser;
        loginUser.Telephone = oldPassword; // that is where the server looks for it
        loginUser.Password = newPassword;
        return outcomeOf(HttpApi::UpdatePass(loginUser));
    };
    auto commit = [newPassword] { passwordChanged.raise(SeverLoad::PianoUser.Telephone, newPassword); };
    enqueue({send, commit, asker, std::move(done)});
}

void ProfileChanges::tellFailure(const Outcome &outcome)
{
    if (outcome.kind == Outcome::NoNetwork)
        EditorPages::OnProtmptPageShow(outcome.reason);
    else
        SetAlls::ModificationFailed(outcome.reason);
}

void ProfileChanges::askForNews()
{
    if (!s_instance)
        return;
    auto fetch = [id = SeverLoad::PianoUser.Id] { return Fetched(HttpApi::GetUserInfo(id)).value; };
    s_instance->runTask("news", SeverLoad::Patience, fetch, [](auto user) {
        auto &own = SeverLoad::PianoUser;
        if (!user || (user->Teacher == own.Teacher && user->Uncorrected == own.Uncorrected))
            return;
        own.Teacher = user->Teacher;
        own.Uncorrected = user->Uncorrected;
        changed.raise();
    });
}

void ProfileChanges::enqueue(Request request)
{
    if (Device::get().reach() == Device::None)
        return request.done({Outcome::NoNetwork, NoNetworkText});
    if (!s_instance)
        return request.done(unansweredChange());
    s_instance->m_requests.push_back(std::move(request));
    if (s_instance->m_requests.size() == 1)
        s_instance->sendFirst();
}

// The server takes the whole record: one that was copied before an earlier change is answered would undo that change.
void ProfileChanges::sendFirst()
{
    auto send = [send = m_requests.front().send, user = BaseUser(SeverLoad::PianoUser)] {
        // While an account is being switched, the client has the next user's token before the app has that user.
        const auto holder = HttpApi::PAUser();
        return holder && holder->Id != user.Id ? unansweredChange() : send(user);
    };
    runWrite("profile", SeverLoad::Patience, send, [this, session = m_session](auto result) {
        if (session == m_session)
            finishFirst(result.value.value_or(unansweredChange()));
    });
}

void ProfileChanges::finishFirst(const Outcome &outcome)
{
    const Request request = m_requests.front();
    if (outcome)
        guarded("profile change", request.commit);
    m_requests.pop_front();
    if (!m_requests.empty())
        sendFirst();
    if (request.asker)
        request.done(outcome);
}
