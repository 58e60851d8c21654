#include "RowBreaks.h"

#include "Signs.h"

#include <cmath>
#include <limits>

namespace notation {
namespace {

constexpr float IdealStretch = 1.3f;
/// What it costs to break where the file doesn't; a row at twice the ideal stretch costs about 1.
constexpr float ExtraBreakCost = 2.5f;

float leadOf(const Column &column)
{
    const float ink = -std::min(column.left[UpperStaff], column.left[LowerStaff]);
    return std::max({1.3f, ink + 0.8f, 0.3f - column.left[Column::DynamicsLane]});
}

bool mayEndCurve(const Music &music, const Column &column)
{
    const auto endsTie = [&](const Head &head) { return music.score.notes[head.note].tiedFrom != None; };
    return std::ranges::any_of(column.chords, [&](int chord) {
        return music.chords[chord].endsSlur || std::ranges::any_of(music.chords[chord].heads, endsTie);
    });
}

Slice sliceOf(const Music &music, int index, int firstColumn, int endColumn)
{
    const score::Measure &measure = music.score.measures[index];
    Slice slice{index, firstColumn, endColumn};
    slice.startsMeasure = firstColumn == music.firstColumn[index];
    slice.endsMeasure = endColumn == music.firstColumn[index + 1];
    slice.start = std::min(music.columns[firstColumn].position, measure.end());
    slice.end = slice.endsMeasure ? measure.end() : std::min(music.columns[endColumn].position, measure.end());
    slice.lead.fill(leadOf(music.columns[firstColumn]));
    slice.lead[true] += mayEndCurve(music, music.columns[firstColumn]) && index > 0 ? 0.8f : 0;
    for (const bool isAtEdge : {false, true}) {
        SignRun opening, closing;
        if (isAtEdge || (slice.startsMeasure && index > 0))
            opening.open(music.score, index, slice.start - measure.timeLineDuration, isAtEdge);
        if (slice.endsMeasure)
            closing.close(music.score, index, isAtEdge);
        slice.opening[isAtEdge] = opening.width();
        slice.closing[isAtEdge] = closing.width();
    }
    if (!slice.endsMeasure) // the gap to the next column doesn't hold the ink of a staff which that column leaves empty
        slice.closing[true] =
            std::max(0.0f, std::ranges::max(music.columns[endColumn - 1].right) + 2 - music.columns[endColumn - 1].leastGap);
    return slice;
}

float fixedWidth(std::span<const Slice> slices)
{
    float width = StavesLeft;
    for (const Slice &slice : slices)
        width += slice.opening[&slice == &slices.front()] + slice.lead[&slice == &slices.front()]
                 + slice.closing[&slice == &slices.back()];
    return width;
}

float gapsOf(const Music &music, int firstColumn, int endColumn, float stretch)
{
    float width = 0;
    for (int n = firstColumn; n < endColumn; ++n)
        width += std::max(music.columns[n].leastGap, music.columns[n].naturalGap * stretch);
    return width;
}

bool isWithinBeam(const Music &music, int column)
{
    return std::ranges::any_of(music.columns[column].chords, [&](int chord) {
        const int beam = music.chords[chord].beam;
        return beam != None && music.beams[beam].chords.front() != chord;
    });
}

/// Cuts a measure that no row can hold into pieces of about equal width, between beams if that can be done.
void split(const Music &music, const Slice &whole, float width, std::vector<Slice> &slices)
{
    const float room = std::max(8.0f, width - fixedWidth({&whole, 1}) - 3);
    float rest = gapsOf(music, whole.firstColumn, whole.endColumn, 0);
    for (int first = whole.firstColumn; first < whole.endColumn;) {
        const float aim = rest <= room ? rest : rest / std::ceil(rest / (0.85f * room));
        int best = first + 1;
        float bestCost = std::numeric_limits<float>::max(), sum = 0;
        for (int end = first + 1; end <= whole.endColumn && (sum += music.columns[end - 1].leastGap) <= room; ++end) {
            float cost = std::abs(sum - aim);
            if (end < whole.endColumn)
                cost += (music.columns[end - 1].kind != Column::Notes ? 2 * room : 0) + (isWithinBeam(music, end) ? room / 3 : 0);
            if (cost < bestCost)
                std::tie(best, bestCost) = std::pair(end, cost);
        }
        slices.push_back(sliceOf(music, whole.measure, first, best));
        rest -= gapsOf(music, first, best, 0);
        first = best;
    }
}

std::vector<Slice> slicesOf(const Music &music, float width)
{
    std::vector<Slice> slices;
    for (int measure = 0; measure < int(music.score.measures.size()); ++measure) {
        const Slice whole = sliceOf(music, measure, music.firstColumn[measure], music.firstColumn[measure + 1]);
        if (width > 0 && fixedWidth({&whole, 1}) + gapsOf(music, whole.firstColumn, whole.endColumn, 0) > width)
            split(music, whole, width, slices);
        else
            slices.push_back(whole);
    }
    return slices;
}

/// The file's rows are kept or given up as a whole: joining only some would set tight rows next to loose ones.
bool keepsRowsOfFile(const Music &music, float width)
{
    const std::vector<score::Measure> &measures = music.score.measures;
    const auto rows = std::ranges::count_if(measures, &score::Measure::startsRow);
    // A file that gives no widths has not been laid out, and its few breaks say nothing about the rest.
    if (rows < 2 || !std::ranges::all_of(measures, [](const score::Measure &measure) { return measure.width > 0.0; }))
        return false;
    const float filled = gapsOf(music, 0, int(music.columns.size()), IdealStretch) / (float(rows) * width);
    return filled > 0.3f && filled < 1.25f;
}

/// The first slice of each row, chosen for the whole score at once so that no row is much tighter or looser than the rest.
std::vector<size_t> chooseBreaks(const Music &music, const std::vector<Slice> &slices, float width)
{
    const bool keepsRows = keepsRowsOfFile(music, width);
    const auto isFileBreak = [&](size_t n) { // the last measure is not left alone in a row if the one before has room
        return n + 1 < slices.size() && slices[n].startsMeasure && music.score.measures[slices[n].measure].startsRow;
    };
    std::vector<float> least, ideal;
    for (const Slice &slice : slices) {
        least.push_back(gapsOf(music, slice.firstColumn, slice.endColumn, 0));
        ideal.push_back(gapsOf(music, slice.firstColumn, slice.endColumn, IdealStretch));
    }
    std::vector<double> cost(slices.size() + 1, 0);
    std::vector<size_t> from(slices.size() + 1, 0);
    for (size_t end = 1; end <= slices.size(); ++end) {
        float leastSum = 0, idealSum = 0;
        for (size_t first = end; first-- > 0;) {
            leastSum += least[first];
            idealSum += ideal[first];
            const float room = width - fixedWidth({slices.begin() + first, slices.begin() + end});
            if (first + 1 < end && leastSum > room)
                break;
            const float looseness = std::log(std::max(room, 1.0f) / idealSum);
            const float weight = looseness < 0 ? 8 : end == slices.size() ? 0.7f : 2;
            const float crowding = std::max(0.0f, leastSum / std::max(room, 1.0f) - 0.88f);
            const double total = cost[first] + weight * looseness * looseness + 40 * crowding
                                 + (keepsRows && !isFileBreak(first) ? ExtraBreakCost : 0);
            if (first + 1 == end || total < cost[end])
                std::tie(cost[end], from[end]) = std::pair(total, first);
            if (!slices[first].startsMeasure || (keepsRows && isFileBreak(first)))
                break;
        }
    }
    std::vector<size_t> firsts;
    for (size_t end = slices.size(); end > 0; end = from[end])
        firsts.push_back(from[end]);
    std::ranges::reverse(firsts);
    return firsts;
}

/// Alone, a row that is well filled would leave half of a page blank: gives the measure that begins the second of two.
size_t secondOfTwoRows(const Music &music, const std::vector<Slice> &slices, float width)
{
    constexpr float WellFilled = 0.6f;
    const auto widthBefore = [&](const Slice &slice) { return gapsOf(music, 0, slice.firstColumn, IdealStretch); };
    const float all = gapsOf(music, 0, int(music.columns.size()), IdealStretch);
    if (all < WellFilled * width)
        return 0;
    const auto distance = [&](const Slice &slice) { return std::abs(widthBefore(slice) - all / 2); };
    return size_t(std::ranges::min_element(slices, {}, distance) - slices.begin());
}

void justify(const Music &music, RowPlan &plan, float width)
{
    const float room = std::max(0.5f, width - fixedWidth(plan.slices));
    float low = 0, high = 256;
    for (int round = 0; round < 24; ++round) {
        const float stretch = (low + high) / 2;
        (gapsOf(music, plan.firstColumn(), plan.endColumn(), stretch) > room ? high : low) = stretch;
    }
    plan.stretch = low;
    plan.squeeze = std::min(1.0f, room / gapsOf(music, plan.firstColumn(), plan.endColumn(), low));
}

}

std::vector<RowPlan> breakRows(const Music &music, float width)
{
    std::vector<Slice> slices = slicesOf(music, width);
    if (slices.empty())
        return {};
    if (width <= 0)
        return {{.slices = std::move(slices), .stretch = IdealStretch, .isEndless = true}};

    std::vector<RowPlan> plans;
    std::vector<size_t> firsts = chooseBreaks(music, slices, width);
    if (const size_t second = firsts.size() == 1 ? secondOfTwoRows(music, slices, width) : 0)
        firsts.push_back(second);
    firsts.push_back(slices.size());
    for (size_t n = 0; n + 1 < firsts.size(); ++n) {
        plans.push_back({{slices.begin() + firsts[n], slices.begin() + firsts[n + 1]}});
        justify(music, plans.back(), width);
    }
    // A last row that is far from full stays short, spaced like the one before it.
    const float usual = plans.size() > 1 ? std::max(plans[plans.size() - 2].stretch, IdealStretch) : 1.8f;
    if (plans.back().stretch > 1.6f * usual)
        plans.back().stretch = usual;
    return plans;
}

}
