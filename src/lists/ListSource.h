#pragma once
#include "shell/Load.h"

#include <QAbstractItemModel>
#include <QPointer>

#include <limits>

/// What a view sees of a PagedList, whatever its rows are: how it stands, and its refresh and load-more. Each of the two
/// takes at least a second of frame time, so that its tip can be read; a second request restarts that second.
class ListSource : public LoadState {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("scripts own their lists")
    Q_PROPERTY(QObject *rows READ rows CONSTANT)
    Q_PROPERTY(int count READ TotalItemCount NOTIFY changed)
    Q_PROPERTY(int backingCount READ backingCount NOTIFY changed)
    Q_PROPERTY(bool hasMore READ hasMore NOTIFY changed)
    Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY changed)
    Q_PROPERTY(bool loadingMore READ isLoadingMore NOTIFY changed)
    Q_PROPERTY(bool refreshFailed READ hasRefreshFailed NOTIFY outcomeChanged)
    Q_PROPERTY(Outcome moreOutcome READ moreOutcome NOTIFY outcomeChanged)
public:
    static constexpr int All = std::numeric_limits<int>::max(); ///< as a window or a step: no limit
    static constexpr double LeastSeconds = 1;

    enum Outcome { Added, NothingLeft, PageFailed };
    Q_ENUM(Outcome)

    /// For rows that somebody else loads: while the list has none it is loading or failed as `load` is, and a refresh
    /// reloads it and waits for it. May be called for several loads; null is ignored.
    void follow(LoadState *load);

    Q_INVOKABLE void RequestRefreshDataList() { RequestRefreshDataList({}); }
    Q_INVOKABLE void RequestLoadMoreDataList() { RequestLoadMoreDataList(step(), {}); }
    /// Of several requests that overlap, only the last one's callback is called.
    void RequestRefreshDataList(std::function<void()> onReflushFinished);
    void RequestLoadMoreDataList(int loadCount, std::function<void()> onLoadMoreFinished);
    /// Fetches again without a tip: the button of the failed state.
    void reload() override;

    virtual QAbstractItemModel *rows() = 0;
    /// The rows that are shown, and those that are held.
    virtual int TotalItemCount() const = 0;
    virtual int backingCount() const = 0;
    /// Rows are held that aren't shown yet, or the server may have another page.
    virtual bool hasMore() const = 0;

    bool isRefreshing() const { return m_refresh.pending; }
    bool isLoadingMore() const { return m_more.pending; }
    bool hasRefreshFailed() const { return m_refreshFailed; }
    Outcome moreOutcome() const { return m_moreOutcome; }
    /// The last load-more found nothing. The next one asks the server all the same.
    bool isLocal() const { return m_moreOutcome == NothingLeft; }

signals:
    /// Other rows have taken the place of the old ones: a view goes back to its start.
    void restarted();
    /// Comes before the end of a request is announced, so that a tip has its text by then.
    void outcomeChanged();

protected:
    explicit ListSource(SceneScript *owner);

    virtual int step() const = 0;
    virtual void DoRefreshDataSource() = 0;
    /// Gives the number of rows added.
    virtual int DoLoadMoreDataSource(int loadCount) = 0;
    /// Starts to fetch a page if a load-more needs one; endPageFetch() follows then.
    virtual bool startPageFetch() = 0;

    void endPageFetch(bool well);
    /// Other rows are held now: a load-more that waits gets the page that follows them.
    void restartPageFetch();
    void dropRequests();
    void forgetOutcome() { m_moreOutcome = Added; }
    void updateState();

    SceneScript *const m_owner;

private:
    struct Request {
        bool pending = false, isDue = false;
        unsigned number = 0; // the delay of an earlier request ends nothing
        std::function<void()> finished;
    };
    void begin(Request &request, std::function<void()> finished);
    void finishRequests();
    void finish(Request &request);
    bool anyLoad(const std::function<bool(const LoadState &)> &isSo) const;

    QList<QPointer<LoadState>> m_loads;
    Request m_refresh, m_more;
    int m_loadCount = 0;
    bool m_fetchingPage = false, m_pageFailed = false, m_refreshFailed = false;
    Outcome m_moreOutcome = Added;
};
