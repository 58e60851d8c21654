#include "practice/staff/ballRun.h"

#include "practice/settings/Game4Configure.h"

static constexpr double LatestClickPhase = 0.25; // a run that begins between two beats waits for the next
static constexpr double AheadSeconds = 0.06;     // more than a frame and what a sound server takes at once

void ballRun::follow()
{
    const timePointeMove &playhead = m_run.playhead;
    if (playhead.waitsForKeys() || playhead.time() >= m_run.chart.endTime())
        return setLift(0);
    const double phase = m_run.chart.beatAt(playhead.time()).phase;
    setLift(4 * phase * (1 - phase));
}

// Frames come unevenly, so a click is ordered before its beat; but with the keys that the app plays it comes in their frame.
void ballRun::click(double nowSeconds, bool besideKeys)
{
    const timePointeMove &playhead = m_run.playhead;
    const double aheadSeconds = besideKeys ? 0 : AheadSeconds, bpm = Game4Configure::oldSetProperty.bpm;
    const double time = playhead.timeAt(nowSeconds + aheadSeconds);
    if (!playhead.mode().hearsKeys || playhead.waitsForKeys() || time < playhead.time())
        return;
    const Chart::Beat beat = m_run.chart.beatAt(time);
    const bool isNew = beat.measure != m_beat.measure || beat.number != m_beat.number;
    m_beat = beat;
    const double end = m_run.chart.timeOf(playhead.endEntry());
    const double sinceBeat = beat.phase * beat.length, beatTime = time - sinceBeat;
    if (isNew && beatTime > playhead.time() - LatestClickPhase * beat.length && beatTime < end - 0.01)
        m_sounds.click(beat.number == 0, aheadSeconds - score::quartersToMs(sinceBeat, bpm) / 1000);
}

void ballRun::stateRetrun()
{
    m_beat = {};
    setLift(0);
}

void ballRun::setLift(qreal lift)
{
    if (std::exchange(m_lift, lift) != lift)
        emit moved();
}
