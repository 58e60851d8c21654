#include "library/song/SingViio.h"

#include "engine/Pages.h"
#include "library/song/SingDetails.h"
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

// As a write it goes on when the page closes, and a second opening finds the file instead of fetching it beside the first.
void SingViio::DownLoads()
{
    const QString address = m_player.address();
    runWrite(
        "video " + address, LongestVideoDownloadSeconds, [address] { QK::WebAPI::Client::HttpApi::GetVideoCache(address); },
        [](auto) {});
}

// The video is over when the two times on the screen are the same.
void SingViio::endInLastSecond()
{
    const double length = m_player.durationSeconds();
    if (m_player.state() == VideoPlayer::Playing && length >= 1 && int(m_player.positionSeconds()) == int(length))
        m_player.seek(length);
}
