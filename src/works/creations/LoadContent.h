#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "works/creations/MyCollections.h"

/// The rows of a grid of works: the user's own, or those that they like.
struct SourceCreative : PagedList<QK::WebAPI::Client::CreativeCenter> {
    explicit SourceCreative(SceneScript *owner) : PagedList(owner, {.step = 20}) {}
};

/// My creations, "CreationCetren": the user's works, drafts, likes and collections, a tab each.
class LoadContent : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Tab tab READ tab NOTIFY tabChanged)
    Q_PROPERTY(ListSource *works READ works CONSTANT)
    Q_PROPERTY(ListSource *drafts READ drafts CONSTANT)
    Q_PROPERTY(ListSource *likes READ likes CONSTANT)
    Q_PROPERTY(MyCollections *collections READ collections CONSTANT)
public:
    static constexpr const char *PageName = "CreationCetren";
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    using Works = QList<CreativeCenter>;
    enum Tab { WorksTab, DraftsTab, LikesTab, CollectionsTab };
    Q_ENUM(Tab)

    /// The works that the user has handed in, as this page last loaded them.
    static inline UserStatic<Works> CreatAllData;
    /// The collected songs, then the collected works.
    static inline UserStatic<QList<CollectAll>> CollectAllData;
    /// The draft that the editor has just saved, new or not. The page takes it.
    static inline UserStatic<std::optional<CreativeCenter>> CretionCentronsss;
    /// The editor was entered from a draft's tile.
    static inline UserStatic<bool> isCGOpen;

    /// With the id of what is gone.
    static inline base::Event<qint64> draftDeleted, workDeleted;
    /// The user's works on the server have changed, or may have: the reply to a change can be lost.
    static inline base::Event<> worksOutdated;
    /// Drafts have been written by others than the editor.
    static inline base::Event<> draftsOutdated;

    void Awake() override;
    void Update(double) override;

    Q_INVOKABLE void OnWorksClick();
    Q_INVOKABLE void OnDraftClick();
    Q_INVOKABLE void OnLikeClick();
    Q_INVOKABLE void OnCollectionClick();

    Tab tab() const { return m_tab; }
    ListSource *works() { return &m_works; }
    ListSource *drafts() { return &m_drafts; }
    ListSource *likes() { return &m_likes; }
    MyCollections *collections() { return &m_collections; }

signals:
    void tabChanged();

private:
    void OnClickButton(Tab num);
    void startAnew();
    void LoadCreation();
    void loadDrafts();
    void LoadCreationData(const CreativeCenter &datas);
    void dropDraft(qint64 id);
    void dropWork(qint64 id);

    Tab m_tab = WorksTab;
    Load<Works> m_worksLoad{this};
    SourceCreative m_works{this};
    Load<Works> m_draftsLoad{this};
    PagedList<CreativeCenter> m_drafts{this, {.firstWindow = ListSource::All, .renumbers = false}};
    Load<MarkedWorks::Listed> m_likesLoad{this};
    SourceCreative m_likes{this};
    MyCollections m_collections{this};
};
