#pragma once
#include "account/RecordCache.h"
#include "engine/Statics.h"
#include "shell/MusicSelect.h"
#include "works/square/SquareSources.h"

/// The creative square on the first page: seven tabs of published works, live rooms and downloaded works.
class SqureData : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Tab tab READ tab NOTIFY tabChanged)
    Q_PROPERTY(ListSource *works READ works CONSTANT)
public:
    enum Tab { Performances = 1, Teaching, LiveRooms, Following, AllWorks, Downloaded, Subscriptions };
    Q_ENUM(Tab)

    static inline SceneStatic<bool> SqureDataSousuo; ///< its search is open
    static inline Flag &isStartCom = MusicSelect::isStartCom;
    static inline SceneStatic<Tab> CreateCertenType{AllWorks};
    static inline UserStatic<SquareFeeds::Rows> CreateAllData; ///< the rows that the tab holds, shown or not

    /// The folder of the caches of the square and the player.
    static QString Paths() { return recordFolder(); }
    /// The folder of the search history.
    static QString OpenWirte() { return SeverLoad::LocalAllPaths + "/AllCreateSeach"; }
    /// For the list below the player: the works that the tab holds, and then its further pages. The downloaded works and
    /// the live rooms recommend nothing.
    static SquareFeeds::Feed recommendations();

    Q_INVOKABLE void OnPlayDataClick() { choose(Performances); }
    Q_INVOKABLE void OnStudyDataClick() { choose(Teaching); }
    Q_INVOKABLE void OnLiveStreamDataClick() { choose(LiveRooms); }
    Q_INVOKABLE void OnAttentionDataClick() { choose(Following); }
    Q_INVOKABLE void OnAllDataClick() { choose(AllWorks); }
    Q_INVOKABLE void OnLocalDataClick() { choose(Downloaded); }
    Q_INVOKABLE void OnViewDataClick() { choose(Subscriptions); }
    /// Fetches a tab again that has failed.
    Q_INVOKABLE void LoadAgain();
    /// Shows all rows that the tab holds, from the first one, so that none needs a pull.
    Q_INVOKABLE void ScorllViews();
    /// Opens the search.
    Q_INVOKABLE static void ReachClick();

    Tab tab() const { return CreateCertenType; }
    DataMrgSqure *works() { return &m_works; }

    void Awake() override;
    void Update(double dt) override;

signals:
    void tabChanged();

private:
    static SquareFeeds::Feed feedOf(Tab tab);
    void choose(Tab tab);
    void followsChanged();
    void shareRows();
    void downloadsChanged();
    void dropWork(qint64 workId);

    DataMrgSqure m_works{this};
    bool m_followsChanged = false;            // so the stored works of the followed users may be those of others
    QHash<Tab, SquareFeeds::Rows> m_lastRows; // shown until a tab's cache has been read, so that no spinner flashes
};
