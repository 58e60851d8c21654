#include "teaching/records/StudentPerson.h"

#include "engine/Pages.h"

static const PageEntry studentPersonPage{StudentPerson::PageName, "Teaching/RoomPupilsPage"};

void StudentPerson::open(qint64 openingId) { Pages::get().open(PageName, {{"openingId", openingId}}); }

void StudentPerson::Awake() { UsersData.load(m_openingId); }
