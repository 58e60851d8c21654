#include "teaching/records/GroupSelect.h"

#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "shell/HomeServices.h"
#include "social/groups/GroupMenberPreferb.h"
#include "social/groups/Groups.h"
#include "teaching/records/NowPerson.h"
#include "teaching/records/RoomHistory.h"

static const HomeHandler entryOfGroup{GroupMenberPreferb::practiceHistoryWanted, GroupSelect::OnHistoryClick};

void GroupSelect::OnHistoryClick(const QString &groupId)
{
    if (!PianoHandle::isConnected())
        return EditorPages::showNoPiano("钢琴未连接，请连接钢琴后再操作");
    if (Groups::get().JugeIsGroupOwner(groupId))
        Pages::get().open(RoomHistory::PageName, {{"groupId", groupId}});
    else
        NowPerson::openForPupil(groupId);
}
