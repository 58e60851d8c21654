#include "library/song/SongRanking.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "library/song/SingDetails.h"
#include "library/song/SongPage.h"
#include "shell/EditorPages.h"
#include "webapi/SerializeDataManager.h"

using namespace QK::WebAPI::Client;

void SongRanking::Awake()
{
    const qint64 songId = SingDetails::Musics->Id;
    if (songId == 0)
        return m_load.setEmpty(true);
    m_follows.reset(Relations::follows());
    connect(&m_follows, &Relations::changed, this, &SongRanking::RankComment);

    using Ranks = QList<ViewRank>;
    const QString folder = SeverLoad::LocalAllPaths + "/MusicViewRank", name = QString::number(songId);
    auto show = [this](const Ranks &ranks) {
        RanksDataAll = ranks;
        RankComment();
    };
    m_load.start({.cached = [folder, name] { return SerializeDataManager::LoadOrSetAside<Ranks>(folder, name); },
                  .fetch = [songId] { return HttpApi::GetUserSing(songId); },
                  .store = [folder, name](const Ranks &ranks) { SerializeDataManager::SaveData(folder, name, ranks); },
                  .show = show});
}

void SongRanking::RankComment()
{
    QList<Row> rows;
    for (const ViewRank &rank : std::as_const(RanksDataAll))
        rows.append({rank, rank.UserID == SeverLoad::PianoUser.Id, m_follows.contains(rank.UserID)});
    m_rows.set(rows);
}

void SongRanking::AtticeClick(qint64 userID)
{
    if (Device::get().reach() == Device::None)
        EditorPages::OnProtmptPageShow(SongPage::CheckNetworkText);
    else
        m_follows.toggle(userID);
}
