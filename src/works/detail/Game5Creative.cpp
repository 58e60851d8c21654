#include "works/detail/Game5Creative.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "works/player/PlayViode.h"
#include "works/square/CreatRank.h"

static const PageEntry workDetailPage{Game5Creative::PageName, "Works/WorkDetailPage"};

void Game5Creative::open(const QK::WebAPI::Client::CreativeCenter &work)
{
    SquareItems row;
    row.CreativeCenter = work;
    row.UserID = work.UserId;
    if (work.UserId == SeverLoad::PianoUser.Id)
        row = SquareItems::ofOwnWork(work, SeverLoad::PianoUser);
    CreatRank::SquaresData = row;
    Pages::get().open(PageName);
    PlayViode::open(row);
}

void Game5Creative::ReturnClick() { Pages::get().close(PageName); }

Game5Creative::Game5Creative()
    : m_row(CreatRank::SquaresData), m_author(new WorkAuthor(this)), m_marks(new WorkMarks(m_row.id(), this)),
      m_comments(new DataSoureComment(this))
{
    m_video.setAutoPlay(false);
}

void Game5Creative::Awake()
{
    keep(SeverLoad::userChanged.subscribe(&Game5Creative::ReturnClick));
    connect(&Pages::get(), &Pages::changed, this, [this] { // such as the author's page: no sound from under it
        if (m_video.isRunning() && Pages::get().top() != Pages::get().find(PageName))
            m_video.pause();
    });
}

void Game5Creative::Update(double)
{
    if (!PlayViode::LocalObject && m_row.id() != 0 && !std::exchange(m_isFilled, true))
        Init();
    // The video is over when it has come to its last whole second.
    const double length = m_video.durationSeconds();
    if (m_video.state() == VideoPlayer::Playing && length >= 1 && int(m_video.positionSeconds()) == int(length))
        m_video.seek(length);
}

void Game5Creative::Init()
{
    m_load.start(ViewedWork::sourceOf(m_row, [this](const ViewedWork &work) { showWork(work); }));
    m_author->show(m_row);
    m_comments->Init(CommentSubject::ofWork(m_row.id()));
}

void Game5Creative::showWork(const ViewedWork &work)
{
    if (work.record.Deleted) // the player has said so
        return ReturnClick();
    m_row.CreativeCenter = work.record;
    emit workChanged();
    work.openIn(m_video);
}

void Game5Creative::playOrPause()
{
    if (m_load.state() == LoadState::Failed)
        return m_load.reload();
    m_video.isRunning() ? m_video.pause() : m_video.play();
}
