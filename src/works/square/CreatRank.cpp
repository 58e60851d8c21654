#include "works/square/CreatRank.h"

#include "shell/EditorPages.h"
#include "works/player/PlayViode.h"

#include <cmath>

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::ViewCreativeCenter;

namespace {
constexpr const char *OwnerTask = "owner";
constexpr double UserPatienceSeconds = 10;
constexpr double OwnerNoticeSeconds = 1.5;

QString failureOf(const TaskResult<Fetched<CreatRank::User>> &user) { return user ? user->failure : Texts::LoadFailed; }
}

void CreatRank::setRecord(const QVariant &record)
{
    if (record.metaType() == QMetaType::fromType<ViewCreativeCenter>())
        SetItemDataPerson(record.value<ViewCreativeCenter>());
    else
        SetItemData(record.value<SquareItems>());
}

void CreatRank::SetItemData(const SquareItems &item)
{
    if (item.UserID != SquaresDatas.UserID)
        cancelTask(OwnerTask);
    SquaresDatas = item;
    isSeachPerson = false;
    if (isRoom())
        IntentUser.Id == item.UserID ? showOwner() : loadOwner();
    turnDisc(0);
    emit itemChanged();
}

void CreatRank::SetItemDataPerson(const ViewCreativeCenter &viewCreativeCenter)
{
    SetItemData(SquareItems::ofWork(viewCreativeCenter));
    SquaresDatas.Summary.clear();
    isSeachPerson = true;
    emit itemChanged();
}

void CreatRank::loadOwner()
{
    auto cached = [folder = recordFolder(), id = SquaresDatas.UserID] { return UserRecords::UserDetailCache.find(folder, id); };
    runTask(OwnerTask, UserPatienceSeconds, cached, [this](auto owner) {
        if (owner) {
            IntentUser = **owner;
            showOwner();
        }
        UpdateUserMess();
    });
}

void CreatRank::UpdateUserMess()
{
    auto fetch = [folder = recordFolder(), id = SquaresDatas.UserID] { return UserRecords::fetchUser(folder, id); };
    runTask(OwnerTask, UserPatienceSeconds, fetch, [this](auto owner) {
        if (owner && owner->value) {
            IntentUser = *owner->value;
            showOwner();
        } else if (IntentUser.Id != SquaresDatas.UserID) {
            EditorPages::IntentShow(failureOf(owner), OwnerNoticeSeconds); // a box would interrupt the scrolling at every row
        }
    });
}

void CreatRank::showOwner()
{
    if (!isRoom())
        return;
    SquaresDatas.Nickname = IntentUser.NickName + "直播间";
    SquaresDatas.HeadImage = IntentUser.HeaderImg;
    emit itemChanged();
}

void CreatRank::playvideo()
{
    if (Playing::IsOpen)
        Playing::close();
    if (isRoom())
        return;
    const SquareItems row = SquaresDatas; // a row of the player's recommendations ends with the player that is replaced
    PlayViode::open(row, !isSeachPerson);
}

void CreatRank::OnVideoButtonClick1()
{
    playvideo();
    EditorPages::Ongeren();
}

void CreatRank::OnLiveButtonClick()
{
    if (PianoHandle::isConnected())
        SquaresData = SquaresDatas;
    Playing::listen(SquaresDatas.CreativeCenter);
}

void CreatRank::turnDisc(double seconds)
{
    const bool sounding = speed > 0 && !isRoom() && title() == *PlaySong && SquaresDatas.id() == Playing::PlaySongId;
    if (std::exchange(m_sounding, sounding) != sounding)
        emit soundingChanged();
    if (sounding) {
        m_discDegrees = std::fmod(m_discDegrees + speed * seconds, 360);
        emit discTurned();
    }
}
