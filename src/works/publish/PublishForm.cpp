#include "works/publish/PublishForm.h"

#include "account/SeverLoad.h"
#include "base/Debugger.h"
#include "engine/Pages.h"
#include "media/gallery/NativeCall.h"
#include "media/gallery/PictureFile.h"
#include "media/pictures/PictureUpload.h"
#include "shell/EditorPages.h"
#include "works/publish/CreatePulish.h"
#include "works/publish/WorkSubmission.h"

static const PageEntry publishFormPage{PublishForm::PageName, "Works/PublishPage"};

static constexpr const char *PickedCoverTask = "picked cover";
static constexpr double PickedCoverPatienceSeconds = 30;

QString PublishForm::cityOf(const QString &address) { return address.split('|').filter("市").value(0).remove("市"); }

PublishForm::PublishForm() : m_draft(CreatePulish::PulishCreative), m_city(cityOf(SeverLoad::PianoUser.Address)) {}

void PublishForm::Awake()
{
    keep(SeverLoad::userChanged.subscribe([this] {
        m_submitsWithCover = false;
        SetMessPageCloses();
    }));
    if (auto *submission = WorkSubmission::get()) {
        connect(submission, &WorkSubmission::runningChanged, this, &PublishForm::submittingChanged);
        connect(submission, &WorkSubmission::progressChanged, this, &PublishForm::progressChanged);
        connect(submission, &WorkSubmission::accepted, this, [this](qint64 draftId) {
            if (draftId != m_draft.Id)
                return;
            EditorPages::CreatePulishHide();
            SetMessPageCloses();
        });
        if (submission->isSending(m_draft.Id))
            return showSubmission();
    }
    connect(&m_frame, &GetTheFirstFrameOfVideo::taken, this, &PublishForm::setCover);
    m_readCover = [video = m_draft.VideoUrl] { return GetTheFirstFrameOfVideo::coverOf(video); };
    GetTheFirstFrameOfVideo::path = m_draft.VideoUrl;
    GetTheFirstFrameOfVideo::Isvideo = !m_draft.VideoUrl.isEmpty();
    emit coverChanged();
}

// The user has been told that leaving the page interrupts nothing.
void PublishForm::onDestroy()
{
    m_frame.cancel();
    if (m_submitsWithCover && WorkSubmission::get())
        submit(m_readCover);
}

void PublishForm::showSubmission()
{
    const auto &running = *WorkSubmission::get()->running();
    TitleUpdate = running.upload.title;
    m_withCity = !running.upload.city.isEmpty();
    m_topics.chooseByKey(running.upload.topic);
    m_cover = running.cover;
    emit typed();
    emit coverChanged();
}

void PublishForm::SetMessPageCloses() { Pages::get().close(PageName); }

void PublishForm::OpenPhoto()
{
    Debugger::Log("进入相册");
    NativeCall::OpenPhoto(this, [this](const QString &file) { readPicked(file); });
}

void PublishForm::readPicked(const QString &file)
{
    m_readCover = [file] {
        try {
            return PictureFile::read(file, PictureUpload::Largest);
        } catch (const std::exception &) {
            return QImage();
        }
    };
    runTask(PickedCoverTask, PickedCoverPatienceSeconds, m_readCover, [this](auto picture) {
        if (picture && !picture->isNull()) {
            m_frame.cancel();
            return setCover(*picture);
        }
        EditorPages::OnProtmptPageShow(PictureFile::Unreadable);
        m_submitsWithCover = false;
        emit submittingChanged();
        emit coverChanged();
    });
    emit coverChanged();
}

bool PublishForm::isTakingCover() const { return m_frame.isBusy() || isTaskRunning(PickedCoverTask); }

void PublishForm::setCover(const QImage &picture)
{
    if (!picture.isNull())
        m_cover = std::make_shared<WorkCover>(picture);
    emit coverChanged();
    if (!isTakingCover() && std::exchange(m_submitsWithCover, false))
        submit();
}

QString PublishForm::whatIsMissing() const
{
    if (m_draft.VideoUrl.isEmpty())
        return NoVideo;
    if (TitleUpdate.trimmed().isEmpty())
        return "请设置标题";
    if (m_topics.TileContent().isEmpty())
        return "请选择一个话题";
    return {};
}

void PublishForm::PulishCreate()
{
    if (isSubmitting() || !WorkSubmission::get())
        return;
    if (const QString missing = whatIsMissing(); !missing.isEmpty())
        return EditorPages::OnProtmptPageShow(missing);
    if (!isTakingCover())
        return submit();
    m_submitsWithCover = true;
    emit submittingChanged();
}

void PublishForm::submit(std::function<QImage()> readCover)
{
    WorkSubmission::get()->start({.draft = m_draft,
                                  .title = TitleUpdate.trimmed(),
                                  .topic = m_topics.TileContent(),
                                  .city = m_withCity && !m_city.isEmpty() ? m_city + "市" : QLatin1String(""),
                                  .cover = QLatin1String(""),
                                  .userFolder = SeverLoad::LocalAllPaths,
                                  .videoListFolder = WorkSubmission::VideoPath},
                                 m_cover, std::move(readCover));
}

bool PublishForm::isSubmitting() const
{
    return m_submitsWithCover || (WorkSubmission::get() && WorkSubmission::get()->running());
}

QString PublishForm::status() const
{
    if (!isSubmitting())
        return {};
    return m_submitsWithCover || WorkSubmission::get()->isSending(m_draft.Id) ? "正在提交中... ..." : "另一个作品正在提交中";
}

double PublishForm::progress() const { return WorkSubmission::get() ? WorkSubmission::get()->progress() : 0; }
