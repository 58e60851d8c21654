#include "library/song/SingViio.h"

#include "engine/Pages.h"
#include "library/song/SingDetails.h"
#include "shell/EditorPages.h"
#include "shell/MusicSelect.h"
#include "webapi/HttpApi.h"

static const PageEntry demoVideoPage{SingViio::PageName, "Library/DemoVideoPage"};

static constexpr double LongestVideoDownloadSeconds = 1800;

SingViio::SingViio() : m_musicname(SingDetails::Musics->Title) {}

void SingViio::Awake()
{
    if (SingDetails::Path->isEmpty())
        return;
    connect(&m_player, &VideoPlayer::positionChanged, this, &SingViio::endInLastSecond);
    // Once it has a length, what the server sends is known to be a video.
    connect(&m_player, &VideoPlayer::durationChanged, this, &SingViio::DownLoads, Qt::SingleShotConnection);
    m_player.setAddress(SingDetails::Path);
}

// A task of the home screen: it goes on when this page closes, yet holds up neither a log-out nor the end of the app.
void SingViio::DownLoads()
{
    const QString address = m_player.address(), task = "video " + address;
    auto download = [address] { QK::WebAPI::Client::HttpApi::GetVideoCache(address); };
    if (auto *home = EditorPages::BG; home && !home->isTaskRunning(task))
        home->runTask(task, LongestVideoDownloadSeconds, download, [](auto) {});
}

// The video is over when the two times on the screen are the same.
void SingViio::endInLastSecond()
{
    const double length = m_player.durationSeconds();
    if (m_player.state() == VideoPlayer::Playing && length >= 1 && int(m_player.positionSeconds()) == int(length))
        m_player.seek(length);
}
