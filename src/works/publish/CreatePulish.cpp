#include "works/publish/CreatePulish.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "works/creations/LoadContent.h"
#include "works/creations/WorksCache.h"
#include "works/editor/Drafts.h"
#include "works/publish/PublishForm.h"
#include "works/publish/WorkSubmission.h"
#include "works/square/WorkRecords.h"

static const PageEntry workActionsPage{CreatePulish::PageName, "Works/WorkActions", Pages::Panel};

static constexpr double DeletePatienceSeconds = 15;
static const QString Deleted = "删除成功", NotDeleted = "删除失败，请重试";

void CreatePulish::open(const CreativeCenter &work, bool isDraft)
{
    PulishCreative = work;
    Pages::get().open(PageName, {{"isDraft", isDraft}});
}

void CreatePulish::Awake()
{
    keep(SeverLoad::userChanged.subscribe([this] { RefuseClick(); }));
}

void CreatePulish::RefuseClick() { EditorPages::CreatePulishHide(); }

void CreatePulish::PulishSquare()
{
    if (m_work.VideoUrl.isEmpty())
        return EditorPages::OnProtmptPageShow(PublishForm::NoVideo);
    Pages::get().open(PublishForm::PageName);
}

void CreatePulish::PublishMoments() { EditorPages::OnProtmptPageShow("正在开发中..."); }

bool CreatePulish::canRemove() const { return m_isDraft || m_work.UserId == SeverLoad::PianoUser.Id; }

void CreatePulish::RemoveCreate()
{
    if (!m_deleting && canRemove())
        m_isDraft ? removeDraft() : removeFromServer();
}

void CreatePulish::removeDraft()
{
    if (const auto *submission = WorkSubmission::get(); submission && submission->isSending(m_work.Id))
        return finish("该作品正在提交中，请稍后再删除");
    setDeleting(true);
    auto remove = [drafts = Drafts(SeverLoad::LocalAllPaths), work = m_work] { drafts.remove(work); };
    runWrite("delete draft", DeletePatienceSeconds, remove, [this](auto done) {
        if (done)
            LoadContent::draftDeleted(m_work.Id);
        finish(done ? Deleted : NotDeleted);
    });
}

void CreatePulish::removeFromServer()
{
    if (Device::get().reach() == Device::None) {
        EditorPages::showNoNetwork(1);
        return RefuseClick();
    }
    setDeleting(true);
    auto remove = [cache = WorksCache(SeverLoad::LocalAllPaths), square = recordFolder(), id = m_work.Id] {
        auto reply = QK::WebAPI::Client::HttpApi::CreativeDelete(id);
        WorkRecords::forgetWork(square, id); // also without a reply: it can be fetched again if it is still there
        if (reply && reply->Code == 0)
            guarded("works cache", [&] { cache.forget(id); });
        return reply;
    };
    runWrite("delete work", DeletePatienceSeconds, remove, [this](auto reply) {
        if (!reply || reply->Code != 0) {
            LoadContent::worksOutdated();
            return finish(reply && !reply->Msg.isEmpty() ? reply->Msg : NotDeleted);
        }
        LoadContent::workDeleted(m_work.Id);
        finish(Deleted);
    });
}

void CreatePulish::setDeleting(bool deleting)
{
    m_deleting = deleting;
    emit deletingChanged();
}

void CreatePulish::finish(const QString &message)
{
    EditorPages::OnProtmptPageShow(message);
    RefuseClick();
}
