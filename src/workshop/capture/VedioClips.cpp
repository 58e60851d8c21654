#include "workshop/capture/VedioClips.h"

#include "base/Debugger.h"
#include "engine/Pages.h"

static const PageEntry playbackTestPage{"VedioClips", "Workshop/PlaybackTestPage"};

void VedioClips::playClick()
{
    m_player.play();
    setCover(None);
}

void VedioClips::pauseClick()
{
    m_player.pause();
    setCover(PlayButton);
}

void VedioClips::setCover(Cover cover)
{
    m_cover = cover;
    emit coverChanged();
}

void VedioClips::changeSpeed(double by)
{
    m_player.setSpeed(m_player.speed() + by); // at 0 and below the video keeps the speed that it has
    Debugger::Log(QString::number(m_player.speed()).toStdString());
}
