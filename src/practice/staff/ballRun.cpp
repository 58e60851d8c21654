#include "practice/staff/ballRun.h"

static constexpr double LatestClickPhase = 0.25; // a run that begins between two beats waits for the next

void ballRun::follow()
{
    const timePointeMove &playhead = m_run.playhead;
    if (playhead.waitsForKeys() || playhead.time() >= m_run.chart.endTime())
        return setLift(0);
    const Chart::Beat beat = m_run.chart.beatAt(playhead.time());
    const bool isNew = beat.measure != m_beat.measure || beat.number != m_beat.number;
    if (isNew && beat.phase < LatestClickPhase && playhead.mode().hearsKeys)
        m_sounds.click(beat.number == 0);
    m_beat = beat;
    setLift(4 * beat.phase * (1 - beat.phase));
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
