#include "social/viewers/ChatVideo.h"

#include "engine/Pages.h"
#include "social/bubbles/ChatFiles.h"

#include <QFile>

static const PageEntry chatVideoPage{ChatVideo::PageName, "Social/ChatVideoPage"};

void ChatVideo::VideoOnclick(const im::Element &video)
{
    Pages::get().open(PageName, {{"videoUrl", video.url}, {"localPath", video.localPath}});
}

ChatVideo::ChatVideo(QObject *parent) : SceneScript(parent)
{
    connect(&m_player, &VideoPlayer::stateChanged, this, &ChatVideo::stateChanged);
    connect(&m_player, &VideoPlayer::stalledChanged, this, &ChatVideo::stateChanged);
}

void ChatVideo::load()
{
    if (QFile::exists(m_localPath))
        m_player.setFile(m_localPath);
    else
        m_player.setAddress(ChatFiles::address(m_url));
}

void ChatVideo::Update(double dt)
{
    m_loadingSeconds = m_player.state() == VideoPlayer::Loading ? m_loadingSeconds + dt : 0;
    if (m_loadingSeconds > PatienceSeconds)
        m_player.setFile({});
}

void ChatVideo::Reload() { m_player.state() == VideoPlayer::Empty ? load() : m_player.play(); }

void ChatVideo::ColseVideo() { Pages::get().close(PageName); }

QString ChatVideo::state() const
{
    if (m_player.state() == VideoPlayer::Empty || m_player.state() == VideoPlayer::Failed)
        return "failed";
    return m_player.state() == VideoPlayer::Loading || m_player.isStalled() ? "loading" : "ready";
}
