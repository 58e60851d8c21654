#include "older/roomhistory/HisRoom.h"

#include "engine/Pages.h"
#include "teaching/rooms/RoomWindow.h"

static const PageEntry hisRoomPage{"HisRoom", "Older/HisRoomPage"};
static const PageEntry teacherListPage{"TeacherScrollview", "Older/TeacherScrollview"};

void HisRoom::init(const Opening &opening)
{
    m_heading = roomHeading(opening);
    emit headingChanged();
}

void HisRoom::UserList(const Opening &cbj)
{
    PraceRoomHistory = cbj;
    m_load.start({.fetch = [opening = *RoomIDs] { return QK::WebAPI::Client::HttpApi::RoomRecordUserList(opening); },
                  .show = [](const Users &users) { RoomUser = users; },
                  .isEmpty = [](auto &) { return false; },
                  .patienceSeconds = 30});
}

void HisRoom::Update(double)
{
    if (isStartRoom.take())
        init(PraceRoomHistory);
}
