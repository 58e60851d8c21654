#include "library/catalogue/FavouriteSongs.h"

#include "account/SeverLoad.h"
#include "library/catalogue/MusicDataLoads.h"
#include "shell/HomeServices.h"
#include "webapi/SerializeDataManager.h"

using QK::WebAPI::Client::HttpApi;

static const HomeService<FavouriteSongs> favouriteSongs;

static constexpr const char *FavouritesStore = "MusicCollect";
static constexpr int FavouriteRelation = int(QK::WebAPI::Client::FavoritesEnum::收藏);
static constexpr int SongKind = int(QK::WebAPI::Client::CollectionEnum::曲谱);
static constexpr double TogglePatienceSeconds = 10;

FavouriteSongs::FavouriteSongs()
{
    s_instance = this;
    connect(&m_load, &LoadState::changed, this, &FavouriteSongs::sendNext);
    keep(SeverLoad::userChanged.subscribe([this] { startAnew(); }));
}

void FavouriteSongs::startAnew()
{
    const bool wasWanted = m_load.state() != LoadState::Loading || m_load.isBusy();
    ++m_session;
    m_toggles.clear();
    m_sending = false;
    m_load.reset();
    changed();
    if (wasWanted)
        load();
}

FavouriteSongs::~FavouriteSongs()
{
    if (s_instance == this)
        s_instance = nullptr;
}

LoadState *FavouriteSongs::state() { return s_instance ? &s_instance->m_load : nullptr; }

bool FavouriteSongs::isKnown() const { return m_load.state() == LoadState::Ready || m_load.state() == LoadState::Empty; }

void FavouriteSongs::load()
{
    if (!s_instance || s_instance->isKnown() || s_instance->m_load.isBusy())
        return;
    using Records = QList<Collection>;
    const QString folder = MusicDataLoads::CollectPath();
    s_instance->m_load.start(
        {.cached = [folder] { return SerializeDataManager::LoadOrSetAside<Records>(folder, FavouritesStore); },
         .fetch = [] { return HttpApi::GetCollection(FavouriteRelation, SongKind, 0); },
         .store = [folder](const Records &records) { SerializeDataManager::SaveData(folder, FavouritesStore, records); },
         .show =
             [](const Records &records) {
                 MusicDataLoads::love_id = records;
                 changed();
             },
         .refresh = Load<Records>::NoFetch,
         .patienceSeconds = TogglePatienceSeconds});
}

const FavouriteSongs::Collection *FavouriteSongs::recordOf(qint64 songId)
{
    for (const Collection &record : std::as_const(*MusicDataLoads::love_id))
        if (record.ContentId == songId)
            return &record;
    return nullptr;
}

bool FavouriteSongs::contains(qint64 songId)
{
    if (s_instance)
        for (auto toggle = s_instance->m_toggles.rbegin(); toggle != s_instance->m_toggles.rend(); ++toggle)
            if (toggle->songId == songId)
                return toggle->favourite;
    return recordOf(songId);
}

void FavouriteSongs::toggle(qint64 songId)
{
    if (!s_instance)
        return;
    load();
    s_instance->m_toggles.push_back({songId, !contains(songId)});
    changed();
    s_instance->sendNext();
}

// One at a time, since a removal needs the record that the addition before it brings. None before the list is known, or
// the store would be written without the favourites made on other devices.
void FavouriteSongs::sendNext()
{
    while (!m_toggles.empty() && !m_sending && !m_load.isBusy()) {
        const Toggle next = m_toggles.front();
        const Collection *record = recordOf(next.songId);
        if (!isKnown())
            return fail({});
        if (next.favourite == bool(record))
            m_toggles.pop_front();
        else
            next.favourite ? add(next.songId) : remove(record->Id);
    }
}

void FavouriteSongs::add(qint64 songId)
{
    Collection record;
    record.UserId = SeverLoad::PianoUser.Id;
    record.FavoritesEnumId = FavouriteRelation;
    record.CollectionEnumId = SongKind;
    record.ContentId = songId;
    m_sending = true;
    auto done = [this, songId, session = m_session](auto reply) {
        if (session != m_session)
            return;
        if (!reply || reply->Code != 0 || !reply->Data || reply->Data->ContentId != songId)
            return fail(reply && reply->Code != 0 ? reply->Msg : QString());
        if (!recordOf(songId))
            MusicDataLoads::love_id->append(*reply->Data);
        succeed();
    };
    runWrite(
        "favourite song", TogglePatienceSeconds, [record] { return HttpApi::Add(record); }, done);
}

void FavouriteSongs::remove(qint64 recordId)
{
    m_sending = true;
    auto done = [this, recordId, session = m_session](auto reply) {
        if (session != m_session)
            return;
        if (!reply)
            return fail({});
        if (reply->Code != 0) {
            m_load.reload(); // another device may have deleted the record: it could never be removed here
            return fail(reply->Msg);
        }
        MusicDataLoads::love_id->removeIf([recordId](const Collection &record) { return record.Id == recordId; });
        succeed();
    };
    runWrite(
        "favourite song", TogglePatienceSeconds, [recordId] { return HttpApi::Del(recordId); }, done);
}

void FavouriteSongs::succeed()
{
    auto save = [folder = MusicDataLoads::CollectPath(), records = *MusicDataLoads::love_id] {
        SerializeDataManager::SaveData(folder, FavouritesStore, records);
    };
    runWrite(FavouritesStore, TogglePatienceSeconds, save, [](auto) {});
    m_toggles.pop_front();
    m_sending = false;
    changed();
    sendNext();
}

void FavouriteSongs::fail(const QString &why)
{
    const qint64 songId = m_toggles.front().songId;
    m_toggles.pop_front();
    m_sending = false;
    changed();
    failed(songId, why);
    sendNext();
}
