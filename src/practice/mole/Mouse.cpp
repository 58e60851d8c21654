#include "practice/mole/Mouse.h"

#include "base/Debugger.h"

#include <utility>

void Mouse::advance(double seconds)
{
    for (auto &hammer : m_hammers)
        if (hammer && (*hammer += seconds) >= HammerSeconds)
            hammer.reset();
    if (m_hit && (m_hit->seconds += seconds) >= HitSeconds)
        m_hit.reset();

    if (m_phase == CountingDown)
        countDown(seconds);
    else if (m_phase == Running)
        play(seconds);
}

void Mouse::UseerInput(int key)
{
    constexpr int KeyOfC3 = 16;
    const int hole = key >= KeyOfC3 && key < KeyOfC3 + NoHole ? key - KeyOfC3 : NoHole;
    Comparison(hole);
    m_hammers[hole] = 0;
    Debugger::Log("接受到数据");
}

std::optional<int> Mouse::countdown() const
{
    if (m_phase != CountingDown || m_ticks == 0)
        return {};
    return CountdownFrom + 1 - m_ticks;
}

int Mouse::moleCount() const
{
    int count = 0;
    while (count < MostMoles && m_song.holeAt(count) >= 0)
        ++count;
    return count;
}

void Mouse::countDown(double seconds)
{
    if ((m_countTime += seconds) <= 1)
        return;
    m_countTime = 0;
    ++m_ticks;
    if (*countdown() < 0)
        m_phase = Running;
}

void Mouse::play(double seconds)
{
    m_timer += seconds;
    if (m_mole && (m_mole->seconds += seconds) >= m_mole->staySeconds)
        Send();
    if (m_record >= moleCount())
        m_phase = Ended;
    else if (!m_mole && m_song.time[m_record] < m_timer)
        raiseMole();
}

void Mouse::raiseMole()
{
    const int hole = m_song.holeAt(m_record);
    int inARow = 1;
    while (m_song.holeAt(m_record + inARow) == hole)
        ++inARow;
    m_mole = Mole{.xm = hole,
                  .rat = std::uniform_int_distribution(0, Kinds - 1)(m_random),
                  .badge = inARow <= 3 ? inARow : 0,
                  .staySeconds = m_song.survival[m_record] + ExtraStaySeconds};
}

void Mouse::Comparison(int tempNumber)
{
    if (!m_mole)
        return Debugger::Log("没有老鼠可打");
    if (m_mole->xm != tempNumber)
        return;
    Debugger::Log("干掉了对应位置的老鼠");
    m_scoring += PointsPerHit;
    if (!std::exchange(m_mole->isHit, true))
        ++m_molesHit;
    m_hit = Hit{.hole = m_mole->xm, .rat = m_mole->rat};
}

void Mouse::Send()
{
    m_mole.reset();
    ++m_record;
}
