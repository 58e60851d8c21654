#pragma once
// The practice rooms' members of the list family.
#include "lists/PagedList.h"

/// For an opening that runs: pupils come late, or leave and play into a new record when they are back.
inline Routine keepCurrent(ListSource &rows)
{
    for (;;) {
        co_await seconds(10);
        if (!rows.isBusy())
            rows.reload();
    }
}

/// One pupil's practice records.
struct NowPersonSoure : PagedList<QK::WebAPI::Client::PracticerRecord> {
    explicit NowPersonSoure(SceneScript *owner) : PagedList(owner, {.firstWindow = 10, .step = 10}) {}
};

/// The past openings of a room.
struct HistorTeachSource : PagedList<QK::WebAPI::Client::PracticerRoomHistory> {
    explicit HistorTeachSource(SceneScript *owner) : PagedList(owner, {.firstWindow = 10, .step = 10}) {}
};

/// Those who have practised in an opening.
struct OpeningMembers : PagedList<QK::WebAPI::Client::User> {
    using PagedList::PagedList;
    void load(qint64 openingId)
    {
        start({.fetch = [openingId](int) { return QK::WebAPI::Client::HttpApi::RoomRecordUserList(openingId); },
               .patienceSeconds = 30});
    }
};

/// As the teacher's rows: all at once, or a whole class would seem to be ten.
struct NowUserList : OpeningMembers {
    explicit NowUserList(SceneScript *owner) : OpeningMembers(owner, {.firstWindow = All}) {}
};

/// As the pupils' grid.
struct UserSource : OpeningMembers {
    explicit UserSource(SceneScript *owner) : OpeningMembers(owner, {.step = 20}) {}
};
