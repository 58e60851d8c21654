#include "lists/ListSource.h"

ListSource::ListSource(SceneScript *owner) : LoadState(owner), m_owner(owner) { change(Empty, false); }

void ListSource::follow(LoadState *load)
{
    if (!load || m_loads.contains(load))
        return;
    m_loads.append(load);
    connect(load, &LoadState::changed, this, &ListSource::finishRequests);
    connect(load, &LoadState::fetched, this, &LoadState::fetched);
    updateState();
}

bool ListSource::anyLoad(const std::function<bool(const LoadState &)> &isSo) const
{
    return std::any_of(m_loads.begin(), m_loads.end(), [&](const auto &load) { return load && isSo(*load); });
}

void ListSource::reload()
{
    for (const auto &load : std::as_const(m_loads))
        if (load)
            load->reload();
}

void ListSource::RequestRefreshDataList(std::function<void()> onReflushFinished)
{
    begin(m_refresh, std::move(onReflushFinished));
    reload();
    updateState();
}

void ListSource::RequestLoadMoreDataList(int loadCount, std::function<void()> onLoadMoreFinished)
{
    begin(m_more, std::move(onLoadMoreFinished));
    m_loadCount = loadCount;
    m_pageFailed = false;
    if (!m_fetchingPage)
        m_fetchingPage = startPageFetch();
    updateState();
}

void ListSource::begin(Request &request, std::function<void()> finished)
{
    request = {.pending = true, .number = request.number + 1, .finished = std::move(finished)};
    m_owner->invokeLater(LeastSeconds, [this, &request, number = request.number] {
        if (request.number != number)
            return;
        request.isDue = true;
        finishRequests();
    });
}

void ListSource::endPageFetch(bool well)
{
    m_fetchingPage = false;
    m_pageFailed = !well;
    finishRequests();
}

void ListSource::restartPageFetch()
{
    m_pageFailed = false;
    m_fetchingPage = m_more.pending && startPageFetch();
    finishRequests();
}

void ListSource::dropRequests()
{
    for (Request *request : {&m_refresh, &m_more})
        *request = {.number = request->number + 1, .finished = {}};
}

void ListSource::finishRequests()
{
    if (m_refresh.pending && m_refresh.isDue && !anyLoad(&LoadState::isBusy)) {
        m_refreshFailed = anyLoad([](const LoadState &load) { return !load.failure().isEmpty(); });
        m_refreshFailed |= !guarded("list", [this] { DoRefreshDataSource(); });
        finish(m_refresh);
    }
    if (m_more.pending && m_more.isDue && !m_fetchingPage) {
        int added = 0;
        m_pageFailed |= !guarded("list", [&] { added = DoLoadMoreDataSource(m_loadCount); });
        m_moreOutcome = added ? Added : m_pageFailed ? PageFailed : NothingLeft;
        finish(m_more);
    }
    updateState();
}

void ListSource::finish(Request &request)
{
    emit outcomeChanged();
    request.pending = false;
    updateState();
    if (auto finished = std::exchange(request.finished, {}))
        guarded("list", finished);
}

void ListSource::updateState()
{
    State state = Empty;
    if (TotalItemCount() > 0)
        state = Ready;
    else if (anyLoad([](const LoadState &load) { return load.state() == Failed; }))
        state = Failed;
    else if (anyLoad([](const LoadState &load) { return load.state() == Loading; }))
        state = Loading;
    QString failure;
    anyLoad([&](const LoadState &load) { return !(failure = load.failure()).isEmpty(); });
    change(state, m_refresh.pending || m_more.pending || anyLoad(&LoadState::isBusy), failure);
}
