#pragma once
#include "practice/judge/timePointeMove.h"

#include <cmath>
#include <memory>

/// The song on the staff and the run through it: what the parts of the play screen share. Empty until load().
struct StaffRun {
    std::shared_ptr<const score::Score> score = std::make_shared<score::Score>();
    Chart chart;
    Performance performance{chart};
    timePointeMove playhead{chart, performance};

    void load(std::shared_ptr<const score::Score> newScore, Chart newChart)
    {
        score = std::move(newScore);
        chart = std::move(newChart);
        playhead.restart();
        performance.clearAllNote();
    }

    /// From playing time to a position of the printed score, rounded so that a bar line's time begins the next row.
    double positionAt(double time) const { return std::round(score->timeLine.positionAt(time) * 1024) / 1024; }
    double timeAt(double position) const { return score->timeLine.timeAt(position); }
};
