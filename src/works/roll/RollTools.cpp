#include "works/roll/RollTools.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace game5_Play {

namespace {
constexpr double InsertedSeconds = 0.8, InsertedForce = 250;

// Whole milliseconds, so that an edit keeps the spacing of the keys exactly.
double toMs(double seconds) { return std::round(seconds * 1000); }
}

template <class Change> void RollTools::changeSelected(Change change)
{
    if (const auto *found = selected()) {
        Roll::Block block = *found;
        change(block);
        m_roll.replace(block);
    }
}

double RollTools::showTimeMs() const { return toMs(m_showTime); }

void RollTools::ToolClick(Tool tool)
{
    const Tool ended = std::exchange(m_tool, None);
    if (ended == Shift && showTimeMs() != toMs(m_oldTime))
        m_roll.shift(toMs(m_oldTime), showTimeMs() - toMs(m_oldTime));
    noteChengeDontShow();
    const Tool endedButton = ended == PedalLength ? Insert : ended;
    if (tool == endedButton || tool < Cut || tool > Select)
        return;
    m_tool = tool;
    m_oldTime = m_showTime;
    if (tool != Insert)
        return;
    m_group = 0;
    m_button = 9;
    m_selection.id = m_roll.add(
        {.keyNum = keyOf(m_group, m_button), .power = InsertedForce, .DGStatrTime = showTimeMs(), .derection = InsertedSeconds});
    m_isPanelOpen = true;
}

void RollTools::drag(double seconds)
{
    const auto *block = selected();
    switch (m_tool) {
    case None:
    case Cut: return scrollBy(-seconds);
    case Shift: return scrollBy(seconds); // the later blocks stand still, and the earlier ones draw away from them
    case Insert: return;
    case Select:
        if (!block)
            scrollBy(-seconds);
        return;
    case Move: moveSelected(-seconds * 1000); return scrollBy(-seconds);
    case PedalLength:
        if (!block || seconds > block->derection)
            return;
        changeSelected([&](Roll::Block &pedal) { pedal.derection -= seconds; });
        return scrollBy(-seconds);
    }
}

void RollTools::sMove(double seconds)
{
    if (allowsJump())
        m_showTime = std::clamp(seconds, 0.0, LastKeyTimeMs / 1000);
}

void RollTools::scrollBy(double seconds) { m_showTime = std::clamp(m_showTime + seconds, 0.0, LastKeyTimeMs / 1000); }

void RollTools::moveSelected(double byMs)
{
    changeSelected([&](Roll::Block &block) {
        if (m_selection.isPedalEnd)
            block.endAt(block.endMs() + byMs);
        else
            block.DGStatrTime += byMs;
    });
}

void RollTools::Click(RollSpot spot)
{
    const auto *block = m_roll.find(spot.id);
    if (!block || m_tool == None || m_tool == PedalLength || (block->isPedal() && m_tool != Move && m_tool != Select))
        return;
    m_selection = {spot.id, spot.isPedalEnd && m_tool == Move};
    if (m_tool == Select)
        m_isPanelOpen = true;
}

void RollTools::montageSure()
{
    if (m_tool != Cut)
        return;
    const double markMs = toMs(m_oldTime), pointerMs = showTimeMs();
    m_roll.cut(std::min(markMs, pointerMs), std::max(markMs, pointerMs));
    ToolClick(None);
}

bool RollTools::isOffered(int group, int button)
{
    return button >= 0 && button < 12 && keyOf(group, button) >= 1 && keyOf(group, button) < PedalKey;
}

void RollTools::insertKeySelectUp(int group)
{
    if (m_tool != Insert || group < 0 || group > PedalGroup)
        return;
    if (group == PedalGroup)
        return insertPedal();
    m_group = group;
    m_button = group == 0 ? 9 : group == 8 ? 0 : m_button;
    moveToPickedKey();
}

void RollTools::insertKeySelectDown(int button)
{
    if (m_tool != Insert || !isOffered(m_group, button))
        return;
    m_button = button;
    moveToPickedKey();
}

void RollTools::moveToPickedKey()
{
    changeSelected([&](Roll::Block &block) { block.keyNum = keyOf(m_group, m_button); });
}

void RollTools::insertPedal()
{
    if (!selected())
        return;
    DestroyNote();
    m_selection.id = m_roll.add({.keyNum = PedalKey, .power = InsertedForce, .DGStatrTime = showTimeMs()});
    m_tool = PedalLength;
}

void RollTools::destoryFootboar()
{
    if (m_tool != PedalLength)
        return;
    DestroyNote();
    ToolClick(None);
}

void RollTools::diretiomChanger(double seconds)
{
    changeSelected([&](Roll::Block &block) { block.derection = std::clamp(seconds, 0.0, LongestSeconds); });
}

void RollTools::powerChanger(double force)
{
    changeSelected([&](Roll::Block &block) {
        if (!block.isPedal())
            block.power = std::clamp(force, 0.0, GreatestForce);
    });
}

void RollTools::DestroyNote()
{
    if (selected())
        m_roll.remove(m_selection.id);
    noteChengeDontShow();
}

void RollTools::noteChengeDontShow()
{
    m_selection = {};
    m_isPanelOpen = false;
}

}
