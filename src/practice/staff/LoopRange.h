#pragma once
#include "practice/staff/StaffRun.h"

/// Choosing the notes that are played again and again: one end is where the playhead stood when the loop was switched
/// on, the other follows the playhead until the run begins, and in a pause once more after chooseAgain().
class LoopRange {
public:
    explicit LoopRange(StaffRun &run) : m_run(run) {}

    bool isOn() const { return m_run.playhead.loop().has_value(); }
    bool isBeingChosen() const { return isOn() && m_isBeingChosen; }

    /// Does nothing in a song without notes.
    void switchOn();
    void followPlayhead();
    /// The entry at the end that follows the playhead, or did so until the run began. There must be a loop.
    int movingEnd() const;
    /// In a pause: puts the playhead at movingEnd(), which follows it again. Nothing if it still does.
    void chooseAgain();
    /// Before each start: fixes the range, and puts the playhead at its start unless it is within it.
    void enter();
    /// Where the range ends, while there is one.
    std::optional<double> endTime() const;

private:
    int entryAtPlayhead() const;
    timePointeMove::Range measureOf(int entry) const;

    StaffRun &m_run;
    /// The entry that was chosen first, or its measure: stays in the range wherever the playhead goes.
    timePointeMove::Range CycleStatrNote;
    bool m_isBeingChosen = false;
};
