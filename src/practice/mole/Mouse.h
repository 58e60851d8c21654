#pragma once
#include "practice/mole/MousexmlRead1.h"

#include <array>
#include <optional>
#include <random>

/// The rules of one game of whack-a-mole, from its countdown to its end. Time passes only in advance().
class Mouse {
public:
    static constexpr int NoHole = MousexmlRead1::HoleCount; ///< where a key outside the holes strikes
    static constexpr int MostMoles = 41, Kinds = 4, PointsPerHit = 100, CountdownFrom = 5;
    static constexpr double ExtraStaySeconds = 2, HammerSeconds = 0.4, HitSeconds = 1;

    enum Phase { CountingDown, Running, Ended };

    /// The turn of one note. It lasts its full time, also when the mole is hit.
    struct Mole {
        int xm = 0;    ///< its hole
        int rat = 0;   ///< its kind, below `Kinds`
        int badge = 0; ///< 1 to 3: so many moles in a row come up in this hole, itself included; 0 for more
        double seconds = 0, staySeconds = 0;
        bool isHit = false;
    };
    /// What is left of a mole for a moment after a hit.
    struct Hit {
        int hole = 0, rat = 0;
        double seconds = 0;
    };

    explicit Mouse(MousexmlRead1 song = {}, unsigned seed = 1) : m_song(std::move(song)), m_random(seed) {}

    void advance(double seconds);
    /// A white key has gone down; they count from A0 = 0.
    void UseerInput(int key);

    Phase phase() const { return m_phase; }
    /// What the countdown shows: 5 to 1, then 0 for "go". Nothing in its first second, and once the game runs.
    std::optional<int> countdown() const;
    int scoring() const { return m_scoring; }
    /// The index of the present note: so many moles have had their turn.
    int Record() const { return m_record; }
    int moleCount() const;
    int molesHit() const { return m_molesHit; }

    const std::optional<Mole> &mole() const { return m_mole; }
    const std::optional<Hit> &hit() const { return m_hit; }
    /// For each hole and `NoHole`: for how long its hammer has been out.
    const std::array<std::optional<double>, NoHole + 1> &hammers() const { return m_hammers; }

private:
    void countDown(double seconds);
    void play(double seconds);
    void raiseMole();
    void Comparison(int tempNumber);
    void Send();

    MousexmlRead1 m_song;
    std::mt19937 m_random;
    Phase m_phase = CountingDown;
    int m_ticks = 0;
    double m_countTime = 0, m_timer = 0; // seconds since the last tick, and since the game began to run
    int m_record = 0, m_scoring = 0, m_molesHit = 0;
    std::optional<Mole> m_mole;
    std::optional<Hit> m_hit;
    std::array<std::optional<double>, NoHole + 1> m_hammers;
};
