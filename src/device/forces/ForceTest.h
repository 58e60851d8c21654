#pragma once
#include "device/forces/KeyForces.h"

#include <functional>

/// The two ways of trying keys: one key struck again and again with a changing force, and a run over all keys from 88
/// down. It never leaves a key down.
class ForceTest {
public:
    static constexpr int DefaultIntervalMs = 500;
    /// Force 0 releases.
    using Strike = std::function<void(int key, int force)>;
    ForceTest(KeyForces &forces, Strike strike) : m_forces(forces), m_strike(std::move(strike)) {}

    int isZDAdd = 0;               ///< the automatic step: 1 up, -1 down, 0 off
    int times = DefaultIntervalMs; ///< from one key of the run to the next
    int pw = 0;                    ///< the run's force for all keys; 0: each its own

    /// The key under test, 0 for none.
    int NowKey() const { return m_key; }
    int shownPower() const { return m_shown; }
    bool isAllKeyPlayIng() const { return m_allKeys; }

    void testKey(int key);
    void runAllKeys();
    void addPower(int step);
    /// The shown force becomes the key's, and the test goes on with the next lower key.
    void accept();
    void stop();
    /// True when it has taken a step.
    bool advance(double seconds);

private:
    enum Next { Press, Release, Adjust };
    void moveTo(int key, int leastPower);
    void stepSingleKey();
    void stepAllKeys();

    KeyForces &m_forces;
    Strike m_strike;
    int m_key = 0, m_power = 0, m_shown = 0;
    double m_seconds = 0;
    Next m_next = Press;
    bool m_allKeys = false;
};
