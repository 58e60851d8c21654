#include "engine/FrameClock.h"

#include "engine/Guarded.h"
#include "engine/Scripts.h"

#include <QEvent>
#include <QQuickWindow>

#include <functional>

// Tells of each frame before the window lays out its columns and rows, which it does before it says afterAnimating: what
// scripts open or fill later would be drawn once with everything on one spot.
class FrameStart : public QObject {
public:
    FrameStart(QQuickWindow *window, std::function<void()> begin) : QObject(window), m_begin(std::move(begin))
    {
        window->installEventFilter(this);
        connect(window, &QQuickWindow::afterAnimating, this, [this] {
            if (!std::exchange(m_hasBegun, false)) // a frame that no event brought, as a picture of the window
                m_begin();
        });
    }

protected:
    bool eventFilter(QObject *window, QEvent *event) override
    {
        if (event->type() == QEvent::UpdateRequest
            || (event->type() == QEvent::Expose && static_cast<QQuickWindow *>(window)->isExposed())) {
            m_begin();
            m_hasBegun = true;
        }
        return false;
    }

private:
    std::function<void()> m_begin;
    bool m_hasBegun = false;
};

FrameClock &FrameClock::get()
{
    static FrameClock *clock = new FrameClock; // calls may still be posted to it while the program ends
    return *clock;
}

FrameClock::FrameClock()
{
    m_between.setTimerType(Qt::PreciseTimer);
    m_between.setInterval(20);
    connect(&m_between, &QTimer::timeout, this, &FrameClock::beat);
}

void FrameClock::follow(QQuickWindow *window)
{
    // What a script moves in a window's frame asks for the next frame, unless a beat of the timer has moved it before. Motion
    // would then stay at the timer's pace, so a frame that follows such a beat asks for one more itself.
    struct Pace {
        bool timerHasBeaten = false, isAskedFor = false;
    };
    const auto pace = std::make_shared<Pace>();
    connect(&m_between, &QTimer::timeout, window, [pace] { pace->timerHasBeaten = true; });
    const auto beatInFrame = [this, window, pace] {
        beat();
        pace->isAskedFor = std::exchange(pace->timerHasBeaten, false) && !pace->isAskedFor; // never twice: slow frames must end
        if (pace->isAskedFor)
            window->update();
    };
    new FrameStart(window, beatInFrame);
    setManual(m_manual);
}

void FrameClock::setManual(bool on)
{
    m_manual = on;
    m_since.start();
    if (m_manual)
        m_between.stop();
    else
        m_between.start();
}

void FrameClock::beat()
{
    if (m_manual || m_running)
        return;
    m_between.start();
    step(m_since.nsecsElapsed() / 1e9);
}

void FrameClock::step(double seconds)
{
    if (m_running) // an event loop inside a frame
        return;
    m_running = true;
    m_since.start();
    const double whole = std::min(seconds, LongestFrame), dt = whole * m_scale;
    m_realTime += seconds;
    m_time += dt;
    for (m_fixedRest += dt; m_fixedRest > FixedStep - 1e-9; m_fixedRest -= FixedStep) {
        Scripts::get().fixedStep();
        guarded("fixed step", [this] { emit fixedStep(); });
    }
    Scripts::get().frame(dt, whole);
    guarded("frame", [&] { emit frame(dt, seconds); });
    m_running = false;
}
