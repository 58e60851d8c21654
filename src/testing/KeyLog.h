#pragma once
#include "peers/piano/PianoPeer.h"

#include <QList>

#include <set>

/// What a piano plays by itself, from now on.
class KeyLog {
public:
    explicit KeyLog(peers::PianoPeer &piano)
    {
        m_plays = piano.Plays.subscribe([this](const peers::PianoPeer::Play &play) {
            std::lock_guard guard(m_lock);
            if (play.force == 0)
                return;
            m_struck += play.key;
            m_timesMs += int(play.time);
            m_down.insert(play.key);
        });
        m_moves = piano.Moves.subscribe([this](uint8_t key, uint16_t force) {
            std::lock_guard guard(m_lock);
            if (force == 0)
                m_down.erase(key);
        });
    }

    /// In the order in which they sounded.
    QList<int> struck() const
    {
        std::lock_guard guard(m_lock);
        return m_struck;
    }
    /// Of those, on the piano's timeline.
    QList<int> timesMs() const
    {
        std::lock_guard guard(m_lock);
        return m_timesMs;
    }
    QList<int> down() const
    {
        std::lock_guard guard(m_lock);
        return {m_down.begin(), m_down.end()};
    }

private:
    mutable std::mutex m_lock;
    QList<int> m_struck, m_timesMs;
    std::set<int> m_down;
    base::Subscription m_plays, m_moves;
};
