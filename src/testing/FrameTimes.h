#pragma once
#include "testing/Hands.h"

#include <benchmark/benchmark.h>

#include <ctime>

/// For benchmarks: makes frames of a sixtieth of a second, and notes how long each one takes to compute and draw.
class FrameTimes {
public:
    void frame(Hands &hands)
    {
        QElapsedTimer wall;
        wall.start();
        const double cpuBefore = threadMs();
        hands.frame(1 / 60.0);
        m_cpuMs.push_back(threadMs() - cpuBefore);
        m_wallMs.push_back(double(wall.nsecsElapsed()) / 1e6);
    }

    /// Half a second of a fast flick towards the list's top.
    void flick(Hands &hands, QQuickItem *list)
    {
        QMetaObject::invokeMethod(list, "flick", Q_ARG(qreal, 0), Q_ARG(qreal, 9000));
        for (int count = 0; count < 30; ++count)
            frame(hands);
    }

    void report(benchmark::State &state)
    {
        for (auto [name, times] : {std::pair{std::string("wall"), &m_wallMs}, {"cpu", &m_cpuMs}}) {
            std::ranges::sort(*times);
            state.counters[name + "_median_ms"] = times->at(times->size() / 2);
            state.counters[name + "_p99_ms"] = times->at(times->size() * 99 / 100);
            state.counters[name + "_longest_ms"] = times->back();
        }
        state.counters["frames"] = double(m_wallMs.size());
    }

private:
    static double threadMs()
    {
        timespec now;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
        return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
    }

    std::vector<double> m_wallMs, m_cpuMs;
};
