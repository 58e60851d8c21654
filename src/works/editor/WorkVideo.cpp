#include "works/editor/WorkVideo.h"

#include "works/editor/game5.h"

#include <QFile>

using game5_Play::Recording;

namespace {
double videoSecondsNow() { return StartVideo::PlayFirstNote / 1000 + game5::ShowTime; }

int wholeTimes1000(double value)
{
    constexpr double Most = std::numeric_limits<int>::max() / 1000;
    return int(std::clamp(value, -Most, Most)) * 1000;
}
}

void WorkVideo::begin(StartVideo *recorder)
{
    m_recorder = recorder;
    m_timeSum = 0;
    m_recorder->setAllVideoTime(0);
    Recording::mode = false;
    StartVideo::PlayFirstNote = 0;
    StartVideo::IsPlayOrLZ = true;
    StartVideo::FilePathVideo = QString();
}

void WorkVideo::restore(const Drafts::Work &draft)
{
    StartVideo::FilePathVideo = draft.VideoUrl;
    StartVideo::PlayFirstNote = draft.VideoOffset / 1000;
    m_recorder->setAllVideoTime(draft.VideoTime / 1000);
    m_timeSum = draft.PlayDataLength / 1000;
}

void WorkVideo::store(Drafts::Work &work) const
{
    const bool isRunning = m_recorder->phase() == StartVideo::Recording;
    work.VideoUrl = m_recorder->takeFile();
    work.VideoOffset = wholeTimes1000(StartVideo::PlayFirstNote);
    work.VideoTime = wholeTimes1000(isRunning ? std::max(0.0, videoSecondsNow()) : m_recorder->AllVideoTime());
    work.PlayDataLength = wholeTimes1000(isRunning ? game5::ShowTime.load() : m_timeSum);
}

void WorkVideo::giveUp()
{
    m_recorder->OnCloeswebCamTexture();
    begin(m_recorder);
}

void WorkVideo::deleteFile()
{
    m_recorder->mediaPlayer()->setFile({});
    if (!StartVideo::FilePathVideo.isEmpty())
        QFile::remove(std::exchange(StartVideo::FilePathVideo, {}));
}

void WorkVideo::ViderOrder(Order order)
{
    if (!Recording::mode)
        return;
    switch (order) {
    case Record: return m_recorder->OnClick();
    case StopRecording:
        if (game5::ShowTime != 0)
            m_timeSum = game5::ShowTime;
        return m_recorder->OnPauseClick();
    case PlayReplay: m_isReplayDue = true; return follow();
    case PauseReplay: m_isReplayDue = false; return m_recorder->OnViodePause();
    case SeekReplay: return m_recorder->SetVideoTimeValueChange(std::max(0.0, videoSecondsNow()));
    case OpenReplay: return m_recorder->OnReplayVideo();
    }
}

void WorkVideo::align(const Recording::FirstKey &key)
{
    if (Recording::mode && StartVideo::Clock.hasStarted())
        StartVideo::PlayFirstNote = StartVideo::Clock.msAt(key.arrival) - key.rollTimeMs;
}

double WorkVideo::secondsLeft() const
{
    if (game5::ShowTime == m_timeSum) // just recorded; a busy phone films on for a while
        return 0;
    return m_recorder->AllVideoTime() - videoSecondsNow();
}

void WorkVideo::follow()
{
    if (!m_isReplayDue || videoSecondsNow() < 0)
        return;
    m_isReplayDue = false;
    m_recorder->OnViodePlay();
}
