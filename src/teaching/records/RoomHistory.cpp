#include "teaching/records/RoomHistory.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "teaching/records/NowRoom.h"
#include "teaching/rooms/RoomWindow.h"
#include "webapi/SerializeDataManager.h"

using QK::WebAPI::Client::HttpApi;
using QK::WebAPI::Client::PracticerRoomHistory;

static const PageEntry roomHistoryPage{RoomHistory::PageName, "Teaching/RoomHistoryPage"};

void RoomHistory::Awake()
{
    m_piano->request();
    TeachRoomData();
}

// There is one store for all of the user's groups: it holds the openings of the one that was looked at last.
void RoomHistory::TeachRoomData()
{
    using Openings = QList<PracticerRoomHistory>;
    const QString folder = SeverLoad::LocalAllPaths + "/Room", group = m_groupId;
    auto cached = [folder, group] {
        auto stored = SerializeDataManager::LoadOrSetAside<Openings>(folder, "RoomHistory").value_or(Openings());
        stored.removeIf([&](const PracticerRoomHistory &opening) { return opening.GroupId != group; });
        return stored.isEmpty() ? std::nullopt : std::optional(stored);
    };
    practicerRoomHistories.start(
        {.cached = cached,
         .fetch = [group](int) { return HttpApi::RoomHistoryList(group); },
         .store = [folder](const Openings &all) { SerializeDataManager::SaveData(folder, "RoomHistory", all); },
         .patienceSeconds = 45});
}

void RoomHistory::onEntre(int row)
{
    if (const auto opening = practicerRoomHistories.GetItemDataByIndex(row))
        NowRoom::init(*opening);
}

QString RoomHistory::windowOf(const QVariant &opening) { return RoomWindow::of(opening.value<PracticerRoomHistory>()).text(); }

void RoomHistory::Return() { Pages::get().close(PageName); }

QString RoomHistory::head() { return SeverLoad::PianoUser.HeaderImg; }
