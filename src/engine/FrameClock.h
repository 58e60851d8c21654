#pragma once
#include <QElapsedTimer>
#include <QObject>
#include <QTimer>

class QQuickWindow;

/// Drives everything that happens per frame: fixed steps (50 a second), Update of the shown scripts, routines and
/// delayed calls. Ticks also while nothing repaints. Main thread.
class FrameClock : public QObject {
    Q_OBJECT
public:
    static FrameClock &get();

    static constexpr double FixedStep = 0.02;
    static constexpr double LongestFrame = 0.1; // a longer one counts as this

    /// 1 as time goes. 0 stops fixed steps, frame time and waits; taps and network go on.
    double timeScale() const { return m_scale; }
    void setTimeScale(double value) { m_scale = value; }

    /// Seconds of scaled frame time since the start.
    double now() const { return m_time; }
    /// Seconds that have really passed, counted at each frame.
    double realNow() const { return m_realTime; }

    /// Follows a window's frames (and a timer between them).
    void follow(QQuickWindow *window);
    /// Tests: no frames but those of step().
    void setManual(bool on);
    /// One frame of so many seconds, now. LongestFrame holds here too.
    void step(double seconds);

signals:
    void fixedStep();
    /// dt is scaled; realDt is what passed. Scripts get theirs through SceneScript.
    void frame(double dt, double realDt);

private:
    FrameClock();
    void beat();
    QElapsedTimer m_since;
    QTimer m_between; // beats when the window draws nothing
    double m_scale = 1, m_time = 0, m_realTime = 0, m_fixedRest = 0;
    bool m_manual = false, m_running = false;
};
