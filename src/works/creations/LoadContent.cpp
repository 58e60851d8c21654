#include "works/creations/LoadContent.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "media/pictures/ImageSoure.h"
#include "shell/SceneSwitch.h"
#include "works/creations/WorksCache.h"
#include "works/editor/Drafts.h"

static const PageEntry myCreationsPage{LoadContent::PageName, "Works/MyCreationsPage", Pages::InTab};

static constexpr double WorksPatienceSeconds = 50;

static LoadContent::Works without(LoadContent::Works works, qint64 id)
{
    works.removeIf([id](const auto &work) { return work.Id == id; });
    return works;
}

void LoadContent::Awake()
{
    m_works.follow(&m_worksLoad);
    m_drafts.follow(&m_draftsLoad);
    m_likes.follow(&m_likesLoad);
    keep(SeverLoad::userChanged.subscribe([this] { startAnew(); }));
    keep(draftDeleted.subscribe([this](qint64 id) { dropDraft(id); }));
    keep(workDeleted.subscribe([this](qint64 id) { dropWork(id); }));
    keep(worksOutdated.subscribe([this] { m_worksLoad.reload(); }));
    keep(draftsOutdated.subscribe([this] { m_draftsLoad.reload(); }));
    keep(CollectData::markStored.subscribe([this](auto mark) {
        if (mark == CollectData::Like)
            m_likesLoad.reload();
    }));
    // A covered page takes no saved draft, and only the last one waits for it.
    keep(SceneSwitch::returned.subscribe([this] { m_draftsLoad.reload(); }));
    startAnew();
}

void LoadContent::Update(double)
{
    if (const auto saved = CretionCentronsss.take()) {
        isCGOpen = false;
        LoadCreationData(*saved);
    }
}

void LoadContent::startAnew()
{
    LoadCreation();
    loadDrafts();
    ImageSoure::fetchLocalCopy(); // the editor chooses covers from the picture library
    m_likesLoad.reset();
    m_likes.Init({});
    m_collections.reset();
    OnClickButton(WorksTab);
}

void LoadContent::OnClickButton(Tab num)
{
    if (std::exchange(m_tab, num) != num)
        emit tabChanged();
}

void LoadContent::OnWorksClick()
{
    if (!m_worksLoad.isBusy())
        m_worksLoad.reload();
    OnClickButton(WorksTab);
}

void LoadContent::OnDraftClick() { OnClickButton(DraftsTab); }

void LoadContent::OnLikeClick()
{
    m_likesLoad.start(MarkedWorks::sourceOf(CollectData::Like, [this](const Works &works) { m_likes.update(works); }));
    OnClickButton(LikesTab);
}

void LoadContent::OnCollectionClick()
{
    m_collections.load();
    OnClickButton(CollectionsTab);
}

void LoadContent::LoadCreation()
{
    const WorksCache cache(SeverLoad::LocalAllPaths);
    auto fetch = [] {
        Fetched<Works> fetched = QK::WebAPI::Client::HttpApi::CreativeGetList({1, 10000, {}});
        fetched.failure = Texts::LoadFailedPrompt;
        return fetched;
    };
    auto cached = [cache, held = *CreatAllData] { return held.isEmpty() ? cache.read() : held; }; // a long list is slow to parse
    m_worksLoad.start({.cached = cached,
                       .fetch = fetch,
                       .store = [cache](const Works &works) { cache.write(works); },
                       .show = [this](const Works &works) { m_works.update(CreatAllData = works); },
                       .patienceSeconds = WorksPatienceSeconds});
    m_works.Init({});
}

void LoadContent::loadDrafts()
{
    m_draftsLoad.start({.fetch = [drafts = Drafts(SeverLoad::LocalAllPaths)] { return drafts.list(); },
                        .show = [this](const Works &works) { m_drafts.update(works); },
                        .patienceSeconds = WorksPatienceSeconds,
                        .needsNetwork = false});
    m_drafts.Init({});
}

// At once: until the folder has been read again, a tap would open the version before the save.
void LoadContent::LoadCreationData(const CreativeCenter &datas)
{
    m_drafts.Init(Works{datas} + without(m_drafts.backing(), datas.Id));
}

void LoadContent::dropDraft(qint64 id)
{
    m_drafts.update(without(m_drafts.backing(), id));
    if (m_draftsLoad.isBusy()) // it may have read the file already
        m_draftsLoad.reload();
}

void LoadContent::dropWork(qint64 id)
{
    m_works.update(CreatAllData = without(CreatAllData, id));
    m_worksLoad.reload(); // in place of a reply that is under way and would bring the work back
    m_likesLoad.reload();
    m_collections.reloadWorks();
}
