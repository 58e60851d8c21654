#pragma once
#include "works/roll/Roll.h"

#include <atomic>

namespace game5_Play {

/// A block, or the end marker of a pedal. Nothing when the id is 0.
struct RollSpot {
    int id = 0;
    bool isPedalEnd = false;
};

/// The editing tools: which one is active, what is selected, and what taps and drags do to the roll and its time.
class RollTools {
public:
    enum Tool { None, Cut, Insert, Move, Shift, Select, PedalLength };
    static constexpr int PedalGroup = 9;
    static constexpr double LongestSeconds = 8, GreatestForce = 500; ///< of the panel's sliders

    /// `showTime` is the roll's time under the pointer, in seconds.
    RollTools(Roll &roll, std::atomic<double> &showTime) : m_roll(roll), m_showTime(showTime) {}

    /// Ends the active tool, which commits a shift, and begins the given one unless that is the one it has ended.
    void ToolClick(Tool tool);
    Tool toolState() const { return m_tool; }
    /// The roll's time at which the tool was chosen, in seconds.
    double OldTime() const { return m_oldTime; }
    bool allowsZoom() const { return m_tool == Move || m_tool == Select; }

    /// The finger has moved by so many seconds of the roll, to the right when positive.
    void drag(double seconds);
    /// Whether a drag changes the work, and not only what is seen of it.
    bool dragEdits() const { return (m_tool == Move && selected()) || m_tool == Shift || m_tool == PedalLength; }
    /// Sets the roll's time, unless a block would have to travel with it, or the whole rest of the work.
    void sMove(double seconds);
    bool allowsJump() const { return m_tool == None || m_tool == Cut || (allowsZoom() && !selected()); }
    void Click(RollSpot spot);
    /// The pointer has left the mark, so there is something to cut out.
    bool hasStretch() const { return m_showTime != m_oldTime; }
    /// Cuts out the time between the mark and the pointer.
    void montageSure();

    // The key picker: group 0 holds A0 to B0, 1 to 7 an octave from C each, 8 only C8.
    void insertKeySelectUp(int group);
    void insertKeySelectDown(int button);
    int pickedGroup() const { return m_group; }
    int pickedButton() const { return m_button; }
    static int keyOf(int group, int button) { return button + 12 * group - 8; }
    static bool isOffered(int group, int button);
    /// Keeps, or removes, the pedal that is being inserted.
    void footboardChengerSure() { ToolClick(None); }
    void destoryFootboar();

    // The panel of the selected block
    bool isPanelOpen() const { return m_isPanelOpen; }
    RollSpot selection() const { return m_selection; }
    const Roll::Block *selected() const { return m_selection.id ? m_roll.find(m_selection.id) : nullptr; }
    void diretiomChanger(double seconds);
    void powerChanger(double force);
    void DestroyNote();
    void noteChengeDontShow();

private:
    double showTimeMs() const;
    void scrollBy(double seconds);
    void moveSelected(double byMs);
    void insertPedal();
    void moveToPickedKey();
    template <class Change> void changeSelected(Change change);

    Roll &m_roll;
    std::atomic<double> &m_showTime;
    Tool m_tool = None;
    double m_oldTime = 0;
    RollSpot m_selection;
    bool m_isPanelOpen = false;
    int m_group = 0, m_button = 9;
};

}
