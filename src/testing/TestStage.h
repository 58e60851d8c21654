#pragma once
// For tests of scenes and scripts: a window whose frames, waits and animations go by the test's clock.
#include "engine/AppWindow.h"
#include "engine/FrameClock.h"

#include <QAnimationDriver>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QThread>
#include <QVariantAnimation>

#include <functional>

/// Animations, QML timers and flicks on the test's clock. Make it before any scene.
class StepDriver : public QAnimationDriver {
public:
    StepDriver() // with no animation running Qt would go back to real time
    {
        keep.setStartValue(0);
        keep.setEndValue(1);
        keep.setDuration(1000);
        keep.setLoopCount(-1);
        install();
        keep.start();
    }
    void step(int ms)
    {
        t += ms;
        advanceAnimation();
    }
    void advance() override {}
    qint64 elapsed() const override { return t; }

private:
    qint64 t = 0;
    QVariantAnimation keep;
};

class TestStage {
public:
    StepDriver driver;
    AppWindow window;

    TestStage()
    {
        FrameClock::get().setManual(true);
        window.show();
    }

    /// One whole frame, now.
    void frame(double seconds = 0.016)
    {
        driver.step(qRound(seconds * 1000));
        FrameClock::get().step(seconds);
        events();
        window.update();
        QEvent draw(QEvent::UpdateRequest);
        QCoreApplication::sendEvent(&window, &draw);
    }
    /// Frames for so many seconds of the test's clock.
    void run(double seconds)
    {
        for (double end = FrameClock::get().realNow() + seconds; FrameClock::get().realNow() < end - 1e-6;)
            frame();
    }
    /// For what other threads do: frames until it is so, by default no faster than real time.
    bool waitFor(const std::function<bool()> &isSo, double frameSeconds = 0.001, int patienceMs = 20000)
    {
        QElapsedTimer since;
        for (since.start(); !isSo(); QThread::msleep(1)) {
            if (since.elapsed() > patienceMs)
                return false;
            frame(frameSeconds);
        }
        return true;
    }

    void mouse(QEvent::Type type, QPointF p)
    {
        QMouseEvent e(type, p, window.mapToGlobal(p), type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
                      type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton, {});
        e.setTimestamp(1000 + driver.elapsed());
        QCoreApplication::sendEvent(&window, &e);
    }
    void tap(QPointF p)
    {
        mouse(QEvent::MouseButtonPress, p);
        frame();
        mouse(QEvent::MouseButtonRelease, p);
        frame();
    }
    void key(int key)
    {
        for (auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent e(type, key, {});
            QCoreApplication::sendEvent(&window, &e);
        }
        frame();
    }
    /// Posted calls and deletions.
    static void events()
    {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
};
