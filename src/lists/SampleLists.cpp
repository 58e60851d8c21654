#include "lists/SampleLists.h"

#include "engine/Pages.h"

static const PageEntry sampleListsPage{"SampleLists", "Lists/SampleListsPage"};

QList<SampleLists::Sample> SampleLists::samples(int first, int count)
{
    QList<Sample> rows;
    for (int number = first + 1; number <= first + count; ++number)
        rows.append({.Id = number, .Title = QString("第 %1 首练习曲").arg(number)});
    return rows;
}

void SampleLists::setServerFails(bool fails)
{
    *m_serverFails = fails;
    emit serverFailsChanged();
}

void SampleLists::Awake()
{
    static constexpr int PageSize = 20, Total = 45;
    auto fetch = [fails = m_serverFails](int page) -> Fetched<QList<Sample>> {
        if (*fails)
            return {};
        const int first = (page - 1) * PageSize;
        return samples(first, std::min(PageSize, Total - first));
    };
    m_paged.start({.fetch = fetch, .pageSize = PageSize});
    m_held.Init(samples(0, Total));
}
