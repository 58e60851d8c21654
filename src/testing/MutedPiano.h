#pragma once
#include "engine/FrameClock.h"
#include "peers/piano/PianoPeer.h"

#include <QObject>

/// While this lives, the piano obeys but answers nothing. Its link stays up all the same: the app would give it up after
/// five seconds of real time without a byte, which a busy machine needs for what the test waits for.
class MutedPiano {
public:
    explicit MutedPiano(peers::PianoPeer &piano) : m_piano(piano)
    {
        piano.silent(true);
        QObject::connect(&FrameClock::get(), &FrameClock::frame, &m_context, [&piano] { piano.sendRaw({0}); });
    }
    ~MutedPiano() { m_piano.silent(false); }

private:
    peers::PianoPeer &m_piano;
    QObject m_context;
};
