#include "live/tab/LiveRank.h"

#include "account/SeverLoad.h"
#include "account/UserPage.h"
#include "live/room/LliveBroadcasting.h"
#include "live/tab/LiveMarks.h"
#include "shell/EditorPages.h"
#include "shell/MusicSelect.h"

LiveRank::LiveRank()
{
    if (LiveMarks::instance)
        connect(LiveMarks::instance, &LiveMarks::changed, this, &LiveRank::likesChanged);
}

void LiveRank::SetItemData(const LiveRoom &item)
{
    LiveRoomData = item;
    emit itemChanged();
    emit likesChanged();
}

int LiveRank::likes() const { return LiveMarks::instance ? LiveMarks::instance->likeCount(LiveRoomData) : LiveRoomData.Like; }

bool LiveRank::isLiked() const { return LiveMarks::instance && LiveMarks::instance->likes(LiveRoomData); }

void LiveRank::OnLiveClick()
{
    roomsID = anchorId();
    joining.raise();
    LliveBroadcasting::join(LiveRoomData);
}

void LiveRank::OnUserPageClick()
{
    if (LiveRoomData.UserId != SeverLoad::PianoUser.Id)
        UserPage::open(this, LiveRoomData.UserId);
    else if (EditorPages::BG)
        EditorPages::BG->SetClick();
}
