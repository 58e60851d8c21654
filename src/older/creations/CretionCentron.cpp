/*
 * Runs the older page of the user's works: lists them from text records and the sheet, and
 * switches between browsing, publishing and deleting. Awake() loads the list and has it loaded
 * again when SceneSwitch reports a return. A deletion is only asked for here: remove() hands the
 * work to RemoveCreationd, which does the rest and raises `isRemoves` for Update() to notice.
 */
#include "older/creations/CretionCentron.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/creations/RemoveCreationd.h"
#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"
#include "works/creations/CreationPosters.h"
#include "works/editor/Drafts.h"

static const PageEntry olderCreationsPage{"CretionCentron", "Older/CretionCentronPage"};

static constexpr double NoticeSeconds = 1;
static bool isOnline() { return Device::get().reach() != Device::None; }

void CretionCentron::Awake()
{
    keep(SceneSwitch::returned.subscribe([this] { load(true); }));
    load(false);
}

// Without a network the sheet's rows are listed too. An empty sheet is filled with all works, and the editor may have
// brought another.
void CretionCentron::load(bool afterEditor)
{
    using Works = QList<CreationData>;
    // Read once, so that fetching and storing go by the same answer.
    const bool online = isOnline();
    const auto fetch = [folder = Drafts(SeverLoad::LocalAllPaths).folder(), online](int) {
        Works rows;
        if (!online)
            guarded("older works", [&] { rows = CreationData::readRows(); });
        if (!online && rows.isEmpty())
            EditorPages::showNoNetwork(NoticeSeconds);
        // A work found in both places is one entry, since the list goes by the id.
        return CreationData::readAll(folder) + rows;
    };
    const auto store = [workbook = ExcelAccess::path(), online, afterEditor](const Works &works) {
        // On opening online only an empty sheet is filled, on opening offline nothing is written,
        // and after the editor missing rows are added either way.
        if (online || afterEditor)
            CreationData::addRows(workbook, works, !afterEditor);
    };
    m_works.start({.fetch = fetch, .store = store, .needsNetwork = false});
}

void CretionCentron::Update(double)
{
    // Cancelling raises the flag too, so delete mode ends with either answer.
    if (isRemoves.take()) {
        setMode(Browsing);
        m_works.reload();
    }
}

void CretionCentron::setMode(Mode mode)
{
    m_mode = mode;
    m_marked.clear();
    emit changed();
}

void CretionCentron::PushCreation()
{
    if (m_mode == Browsing && !isOnline())
        EditorPages::showNoNetwork(NoticeSeconds);
    setMode(m_mode == Browsing ? Publishing : Browsing);
}

void CretionCentron::OnPulishSureClick()
{
    if (!isOnline())
        return EditorPages::showNoNetwork(NoticeSeconds);
    EditorPages::IntentShow(Texts::NotOpenYet, NoticeSeconds);
    setMode(Browsing);
}

void CretionCentron::AddCreation() { CreationPosters::edit(std::nullopt); }

void CretionCentron::mark(int id, bool on)
{
    // Taken out first, so that marking twice leaves one entry.
    m_marked.removeAll(id);
    if (on)
        m_marked += id;
    emit changed();
}

void CretionCentron::remove(int id, const QString &name)
{
    RemoveCreationd::CreationIDs = id;
    RemoveCreationd::CreationName = name;
    EditorPages::ReCreationShow();
}
