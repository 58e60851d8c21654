#include "live/room/Information.h"

#include "shell/EditorPages.h"

void Information::Awake()
{
    connect(&m_load, &LoadState::fetched, this, [](bool well) {
        if (!well)
            EditorPages::OnProtmptPageShow("加载失败");
    });
}

void Information::Init(const QString &userId)
{
    using namespace QK::WebAPI::Client;
    show(std::nullopt);
    auto count = [this, id = userId.toLongLong()](const Records &records) {
        show(Counts{std::ranges::count(records, id, &Collection::UserId),
                    std::ranges::count(records, id, &Collection::ContentId)});
    };
    m_load.start({.cached = {},
                  .fetch = [] { return HttpApi::GetCollection(int(FavoritesEnum::关注), int(CollectionEnum::用户), 0); },
                  .store = {},
                  .show = count,
                  .isEmpty = {},
                  .patienceSeconds = 30});
}

QString Information::Attite() const
{
    return m_counts ? QString("%1关注   %2粉丝").arg(m_counts->Attert).arg(m_counts->Attert1) : "–关注   –粉丝";
}

void Information::show(std::optional<Counts> counts)
{
    m_counts = counts;
    emit countsChanged();
}
