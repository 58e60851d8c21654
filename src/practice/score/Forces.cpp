#include "Forces.h"

#include "Timing.h"

#include <cmath>

namespace score {
namespace {

constexpr int FullScale = 500;

/// Entries of the force table for a dynamic grade: its own, and those that a wedge leads to.
struct Levels {
    int PowerList::*steady, PowerList::*louder, PowerList::*softer;
};

Levels levelsOf(int grade)
{
    using L = PowerList;
    static constexpr Levels levels[] = {{&L::F, &L::F, &L::P},    {&L::FFF, &L::FFF, &L::F}, {&L::FF, &L::FFF, &L::MF},
                                        {&L::F, &L::FFF, &L::MP}, {&L::MF, &L::FF, &L::P},   {&L::MP, &L::F, &L::PP},
                                        {&L::P, &L::MF, &L::PPP}, {&L::PP, &L::MP, &L::PPP}, {&L::PPP, &L::P, &L::PPP}};
    return levels[grade >= 1 && grade <= 8 ? grade : 0];
}

int letterExtra(const PowerList &table, char step)
{
    const int fromC[] = {table.Central, table.Right1, table.Right2, table.Right3, table.Left3, table.Left2, table.Left1};
    return fromC[typeToNum(step)];
}

/// Truncates, but not a result that falls short of a whole number by rounding alone.
int truncated(double force, int least, int most) { return int(std::clamp<double>(force + 1e-6, least, most)); }

template <class Visit> void forEachStruck(const Score &score, Visit visit)
{
    for (const int index : notesByOnset(score))
        if (score.notes[index].isNeedkeyCode)
            visit(index);
}

}

int GetPowerGarde(double nowtype, int beats, int beat_type)
{
    const int beat = int(std::min(nowtype * beat_type + 1e-4, 1e6));
    const auto is = [&](int upper, int lower) { return beats == upper && beat_type == lower; };
    if (is(4, 4))
        return beat == 0 ? 3 : beat == 2 ? 2 : 1;
    if (is(6, 8))
        return beat == 0 || beat == 3 ? 3 : 1;
    if (is(2, 4) || is(3, 4) || is(3, 8) || is(2, 2))
        return beat == 0 ? 3 : 1;
    return 0;
}

double GetPowerGarde_Garde(double sumDirection, int beats, int beat_type)
{
    double beat = 0;
    const double phase = std::modf(sumDirection * beat_type / WholeUnits, &beat);
    const auto is = [&](int upper, int lower) { return beats == upper && beat_type == lower; };
    if (is(2, 4) || is(2, 2))
        return beat == 0 ? -phase : phase;
    if (is(3, 4) || is(3, 8))
        return beat == 0 ? -phase : beat == 1 ? 0 : phase;
    if (is(4, 4))
        return beat == 0 || beat == 2 ? -phase : phase;
    if (is(6, 8))
        return beat == 1 || beat == 4 ? 0 : phase;
    return phase;
}

double ForceModel::levelForce(int step, int key) const
{
    const int range = m_purpose == Piano ? FullScale : FullScale - m_inputs.minPower[key - 1];
    return m_inputs.Forcevalue / 100.0 * step * range / 100;
}

double ForceModel::steadyForce(const noteAttribute &note)
{
    static constexpr double byMetricGrade[2][4] = {{1, 0.6, 0.75, 1}, {1, 0.5, 0.6, 0.75}};
    const PowerList &table = m_inputs.powerList;
    const int minimum = m_inputs.minPower[note.ketCode - 1];
    const int floor = m_purpose == Piano ? 0 : minimum;
    double force = 20 * note.powerGarde_Garde + levelForce(table.*levelsOf(note.powerBase).steady, note.ketCode) + floor;
    force *= byMetricGrade[m_purpose][note.powerGarde];
    force += letterExtra(table, note.step) * double(FullScale - minimum) / 100;
    m_oldNotePower = force;
    return std::max<double>(floor, note.isUp ? force : 0.8 * force);
}

double ForceModel::rampForce(const noteAttribute &note)
{
    const Levels levels = levelsOf(note.powerBase);
    const bool isLouder = note.DirectionGraduallyNum > 0;
    const int place = std::abs(note.DirectionGraduallyNum);
    const double target = levelForce(m_inputs.powerList.*(isLouder ? levels.louder : levels.softer), note.ketCode);
    Ramp &ramp = m_ramps[note.isUp];
    const auto leadsThere = [&](double start) { return isLouder ? start < target : start > target; };
    const bool begins = ramp.notesLeft == 0 || place <= ramp.lastPlace || ramp.isLouder != isLouder;
    if (begins || !leadsThere(ramp.startForce)) { // a mark within the wedge moves its target
        // The last steady note may be the other hand's, and already lie beyond the target.
        const double own = levelForce(m_inputs.powerList.*levels.steady, note.ketCode), last = m_oldNotePower.value_or(own);
        ramp.startForce = leadsThere(last) ? last : leadsThere(own) ? own : target * (isLouder ? 0.75 : 1.5);
    }
    ramp = {place, note.DirectionGraduallySum - place, isLouder, ramp.startForce};
    return ramp.startForce + (target - ramp.startForce) * place / std::max(place, note.DirectionGraduallySum);
}

int ForceModel::PowerGrardToPower(const noteAttribute &note)
{
    if (note.ketCode == PedalKey)
        return PedalForce;
    const double force = note.DirectionGraduallyNum == 0 ? steadyForce(note) : rampForce(note);
    return m_purpose == Piano ? truncated(force, SoftestForce, HardestForce) : truncated(FullScale - force, 1, FullScale - 1);
}

int ForceModel::olderFramePower(const noteAttribute &note)
{
    if (note.ketCode == PedalKey || note.DirectionGraduallyNum != 0)
        return PowerGrardToPower(note);
    return int(std::clamp(std::nearbyint(4665.7998046875 * std::pow(steadyForce(note), -0.562)), 1.0, FullScale - 1.0));
}

void assignForces(Score &score, const ForceInputs &inputs)
{
    const std::vector<int> forces = pianoForces(score, inputs);
    for (size_t index = 0; index < forces.size(); ++index)
        score.notes[index].power = forces[index];
}

std::vector<int> pianoForces(const Score &score, const ForceInputs &inputs)
{
    ForceModel model(ForceModel::Piano, inputs);
    std::vector<int> forces(score.notes.size());
    forEachStruck(score, [&](int index) { forces[index] = model.PowerGrardToPower(score.notes[index]); });
    return forces;
}

std::vector<double> appVolumes(const Score &score, const ForceInputs &inputs)
{
    ForceModel model(ForceModel::AppSound, inputs);
    std::vector<double> volumes(score.notes.size());
    forEachStruck(score, [&](int index) { volumes[index] = volumeOf(model.PowerGrardToPower(score.notes[index])); });
    return volumes;
}

}
