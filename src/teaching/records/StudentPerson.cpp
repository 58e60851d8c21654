#include "teaching/records/StudentPerson.h"

#include "engine/Pages.h"
#include "teaching/records/NowRoom.h"

static const PageEntry studentPersonPage{StudentPerson::PageName, "Teaching/RoomPupilsPage"};

void StudentPerson::open(qint64 openingId)
{
    NowRoom::RoomIDs = openingId;
    Pages::get().open(PageName);
}

void StudentPerson::Awake() { UsersData.load(NowRoom::RoomIDs); }
