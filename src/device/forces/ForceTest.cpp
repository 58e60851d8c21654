#include "device/forces/ForceTest.h"

#include <algorithm>

static constexpr int WeakestTestForce = 1, StrongestTestForce = 499;
static constexpr int LastTestForce = 450; // a key that is silent up to here won't be mended by more
static constexpr int AutomaticStep = 5;
static constexpr double SingleStepSeconds = 0.6;

// Key 0 ends the test.
void ForceTest::moveTo(int key, int leastPower)
{
    m_key = key;
    m_shown = key ? m_forces.power(key) : 0;
    m_power = key ? std::max(m_shown, leastPower) : 0;
    m_seconds = 0;
    m_next = Press;
    m_allKeys = m_allKeys && key;
}

void ForceTest::testKey(int key)
{
    stop();
    moveTo(key, 0);
}

void ForceTest::runAllKeys()
{
    stop();
    moveTo(KeyForces::Keys, WeakestTestForce);
    m_allKeys = true;
}

void ForceTest::addPower(int step) { m_shown = m_power = std::clamp(m_power + step, WeakestTestForce, StrongestTestForce); }

void ForceTest::accept()
{
    if (!m_key || m_allKeys)
        return;
    m_strike(m_key, 0);
    m_forces.set(m_key, m_shown); // m_power may already be the next automatic step, which nobody has heard
    moveTo(m_key - 1, WeakestTestForce);
}

void ForceTest::stop()
{
    if (!m_key)
        return;
    m_strike(m_key, 0);
    moveTo(0, 0);
}

bool ForceTest::advance(double seconds)
{
    if (!m_key)
        return false;
    m_seconds += seconds;
    if (m_seconds < (m_allKeys ? times / 2000.0 : SingleStepSeconds)) // a key of the run takes two steps
        return false;
    m_seconds = 0;
    m_allKeys ? stepAllKeys() : stepSingleKey();
    return true;
}

void ForceTest::stepSingleKey()
{
    if (m_next != Adjust) {
        m_shown = m_power;
        m_strike(m_key, m_next == Press ? m_power : 0);
        m_next = m_next == Press ? Release : Adjust;
        return;
    }
    m_next = Press;
    m_power = std::max(m_power + isZDAdd * AutomaticStep, WeakestTestForce);
    if (m_power >= LastTestForce)
        stop();
}

void ForceTest::stepAllKeys()
{
    if (m_next == Press) {
        m_shown = pw ? pw : m_power;
        m_strike(m_key, m_shown);
        m_next = Release;
    } else {
        m_strike(m_key, 0);
        moveTo(m_key - 1, 0);
    }
}
