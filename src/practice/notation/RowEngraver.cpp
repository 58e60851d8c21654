#include "RowEngraver.h"

#include "Signs.h"

#include <cmath>
#include <map>

namespace notation {
namespace {

constexpr float UsualLowerStaffY = 9, NearestLowerStaffY = 8, FurthestLowerStaffY = 44;
constexpr int MostMarksInColumn = 12; // of one kind
/// Above and below the staves: for two ledger lines.
constexpr float RoomForPlayedNotes = 2.5f;

/// Hands each span to the rows that it touches. Spans may lie many deep, but not without limit: each costs its length.
class Dealer {
public:
    Dealer(const Music &music, const std::vector<RowPlan> &plans, std::vector<RowMarks> &rows)
        : m_music(music), m_plans(plans), m_rows(rows)
    {}

    template <class Span, class Columns>
    void deal(const std::vector<Span> &spans, std::vector<int> RowMarks::*list, Columns columnsOf)
    {
        long budget = 8 * long(m_music.columns.size()) + 1000;
        std::vector<int> begun(m_music.columns.size());
        for (size_t n = 0; n < spans.size(); ++n) {
            const auto [first, last] = columnsOf(spans[n]);
            if (last < first || last - first + 1 > budget || ++begun[first] > MostMarksInColumn)
                continue;
            budget -= last - first + 1;
            for (size_t row = rowOf(first), lastRow = rowOf(last); row <= lastRow; ++row)
                (m_rows[row].*list).push_back(int(n));
        }
    }

    /// The last column at or before a place; for the end of a span, the last one before it.
    int columnAt(const score::Place &place, bool isEnd = false) const
    {
        const auto first = m_music.columns.begin() + m_music.firstColumn[place.measure];
        const auto end = m_music.columns.begin() + m_music.firstColumn[place.measure + 1];
        const auto next = std::partition_point(first + 1, end, [&](const Column &column) {
            return isEnd ? column.position < place.timeLineDuration : column.position <= place.timeLineDuration;
        });
        return int(next - m_music.columns.begin()) - 1;
    }

private:
    size_t rowOf(int column) const
    {
        return std::ranges::upper_bound(m_plans, column, {}, &RowPlan::firstColumn) - m_plans.begin() - 1;
    }

    const Music &m_music;
    const std::vector<RowPlan> &m_plans;
    std::vector<RowMarks> &m_rows;
};

void addSigns(Canvas &canvas, Shapes signs, float x, bool needsStaffY)
{
    for (Shape &sign : signs) {
        const int staff = staffOf(sign.hand == Shape::Right);
        sign.moveBy(x, needsStaffY ? canvas.topOf(staff) : 0);
        sign.hand = Shape::Neither;
        if (sign.role == Shape::BarLine)
            canvas.addUnderlay(std::move(sign));
        else
            canvas.add(std::move(sign), staff);
    }
}

/// A bar line gives way to words and dynamics between the staves.
void interruptBarLines(Shapes &shapes, float lowerStaffY)
{
    std::vector<size_t> bars;
    for (size_t n = 0; n < shapes.size(); ++n)
        if (shapes[n].role == Shape::BarLine)
            bars.push_back(n);
    std::ranges::stable_sort(bars, {}, [&](size_t n) { return shapes[n].box.left; });
    std::map<size_t, Box> gaps;
    for (const Shape &shape : shapes) {
        const Box box = shape.box.grown(0.2f, 0.25f);
        if ((shape.role != Shape::Text && shape.role != Shape::Mark) || box.top < StaffHeight || box.bottom > lowerStaffY)
            continue;
        auto bar =
            std::ranges::partition_point(bars, [&](size_t n) { return shapes[n].box.left < box.left - ThickBarThickness; });
        for (; bar != bars.end() && shapes[*bar].box.left < box.right; ++bar)
            if (shapes[*bar].box.overlaps(box) && shapes[*bar].box.height() > StaffHeight) {
                Box &gap = gaps.try_emplace(*bar, box).first->second;
                gap = gap.united(box);
            }
    }
    for (const auto &[bar, gap] : gaps) {
        Shape lower = shapes[bar];
        shapes[bar].box.bottom = gap.top;
        lower.box.top = gap.bottom;
        shapes.push_back(std::move(lower));
    }
}

void drawAll(RowDraft &draft)
{
    drawStaves(draft);
    drawBeams(draft);
    drawChords(draft);
    drawTies(draft);
    drawArticulations(draft);
    drawTuplets(draft);
    const bool hasInstructions = !draft.plan.isEndless;
    if (hasInstructions)
        drawFingerings(draft, false);
    drawSlurs(draft);
    if (hasInstructions)
        drawFingerings(draft, true);
    drawOrnaments(draft);
    drawMeasureNumbers(draft);
    drawOctaveShifts(draft);
    if (hasInstructions) {
        drawDirections(draft);
        drawPedals(draft);
        drawEndings(draft);
        drawTempo(draft);
    }
}

}

std::vector<RowMarks> marksOfRows(const Music &music, const std::vector<RowPlan> &plans)
{
    std::vector<RowMarks> rows(plans.size());
    Dealer dealer(music, plans, rows);
    const auto byNotes = [&](const auto &span) {
        return std::pair(music.chords[music.chordOfNote[span.firstNote]].column,
                         music.chords[music.chordOfNote[span.lastNote]].column);
    };
    const auto byPlaces = [&](const auto &span) {
        const int first = dealer.columnAt(span.start);
        return std::pair(first, std::max(first, dealer.columnAt(span.end, true)));
    };
    const score::Score &score = music.score;
    dealer.deal(score.slurs, &RowMarks::slurs, byNotes);
    dealer.deal(score.tuplets, &RowMarks::tuplets, byNotes);
    dealer.deal(score.wedges, &RowMarks::wedges, byPlaces);
    dealer.deal(score.pedals, &RowMarks::pedals, byPlaces);
    dealer.deal(score.octaveShifts, &RowMarks::octaveShifts, byPlaces);
    dealer.deal(score.endings, &RowMarks::endings, [&](const score::Ending &ending) {
        return std::pair(music.firstColumn[ending.firstMeasure], music.firstColumn[ending.lastMeasure + 1] - 1);
    });
    dealer.deal(score.directions, &RowMarks::directions, [&](const score::Direction &direction) {
        const int column = dealer.columnAt(direction.place);
        return std::pair(column, column);
    });
    return rows;
}

RowDraft::RowDraft(const Music &music, const RowPlan &plan, const RowMarks &marks, float lowerStaffY)
    : music(music), score(music.score), plan(plan), marks(marks), canvas(0, lowerStaffY)
{
    row.start = plan.slices.front().start;
    row.end = plan.slices.back().end;
    row.lowerStaffY = lowerStaffY;
    placeColumns();
    canvas = Canvas(row.width, lowerStaffY);
}

void RowDraft::placeColumns()
{
    const float headMiddle = widthOf(Glyph::NoteheadBlack) / 2;
    double x = StavesLeft; // an endless row adds up too many gaps for a float
    for (const Slice &slice : plan.slices) {
        const float left = float(x);
        x += slice.opening[&slice == &plan.slices.front()];
        m_notesLeft.push_back(float(x));
        x += slice.lead[&slice == &plan.slices.front()];
        for (int n = slice.firstColumn; n < slice.endColumn; ++n) {
            const Column &column = music.columns[n];
            m_columnX.push_back(float(x));
            chords.insert(chords.end(), column.chords.begin(), column.chords.end());
            if (column.kind == Column::Notes && column.position < slice.end)
                row.anchors.push_back({column.position, float(x) + headMiddle});
            x += plan.gapAfter(column);
        }
        m_notesRight.push_back(float(x));
        row.measures.push_back({slice.measure, slice.start, slice.end, left, float(x) + slice.closing[!slice.endsMeasure]});
        x += slice.closing[&slice == &plan.slices.back()];
    }
    row.width = float(x);
    if (row.anchors.empty() || row.anchors.front().position > row.start)
        row.anchors.insert(row.anchors.begin(), {row.start, m_notesLeft.front()});
    row.anchors.push_back({row.end, std::max(lastBarX(), row.anchors.back().x + 0.01f)});
}

float RowDraft::originOf(const Chord &chord) const
{
    if (!chord.isMeasureRest)
        return columnX(chord.column);
    const size_t slice = sliceOf(chord.measure);
    return (m_notesLeft[slice] + m_notesRight[slice] - chord.headWidth()) / 2;
}

float RowDraft::xOf(const score::Place &place) const
{
    if (place.measure < plan.slices.front().measure || place.timeLineDuration < row.start)
        return notesLeft();
    if (place.measure > plan.slices.back().measure)
        return m_notesRight.back();
    const float right = m_notesRight[sliceOf(place.measure)];
    return place.sumDuration >= score.measures[place.measure].duration ? right : std::min(right, row.xAt(place.timeLineDuration));
}

void drawStaves(RowDraft &draft)
{
    Canvas &canvas = draft.canvas;
    const float bottom = canvas.edgeOf(LowerStaff, Below);
    for (const int staff : {UpperStaff, LowerStaff})
        for (float y = canvas.topOf(staff); y <= canvas.edgeOf(staff, Below); ++y)
            canvas.addUnderlay(
                Shape::rectangle(Shape::StaffLine, Box{StavesLeft, y, draft.row.width, y}.grown(0, StaffLineThickness / 2)));
    canvas.addUnderlay({.role = Shape::Brace, .glyph = Glyph::Brace, .box = {0.1f, 0, StavesLeft - 0.4f, bottom}});
    canvas.addUnderlay(Shape::rectangle(Shape::BarLine, {StavesLeft - ThinBarThickness, 0, StavesLeft, bottom}));

    const std::vector<Slice> &slices = draft.plan.slices;
    for (size_t n = 0; n < slices.size(); ++n) {
        const Slice &slice = slices[n];
        SignRun opening(draft.row.lowerStaffY), closing(draft.row.lowerStaffY);
        opening.open(draft.score, slice.measure, slice.start - draft.score.measures[slice.measure].timeLineDuration, n == 0);
        addSigns(canvas, std::move(opening.shapes()), draft.row.measures[n].left, false);
        if (slice.endsMeasure)
            closing.close(draft.score, slice.measure, n + 1 == slices.size());
        addSigns(canvas, std::move(closing.shapes()), draft.notesRight(n), false);
        for (int column = slice.firstColumn; column < slice.endColumn; ++column)
            if (column > draft.plan.firstColumn()) // else the signs at the row's start show the change
                addSigns(canvas, draft.music.columns[column].signs, draft.columnX(column), true);
        if (!draft.score.hasLowerStaff) {
            const float x = (draft.notesLeft(n) + draft.notesRight(n) - widthOf(Glyph::RestWhole)) / 2;
            canvas.add(Shape::symbol(Shape::Rest, Glyph::RestWhole, {x, canvas.topOf(LowerStaff) + 1}), LowerStaff);
        }
    }
}

Row engraveRow(const Music &music, const RowPlan &plan, const RowMarks &marks, std::vector<float> &chordOrigins)
{
    float lowerStaffY = plan.isEndless ? NearestLowerStaffY : UsualLowerStaffY;
    for (int round = 0;; ++round) {
        RowDraft draft(music, plan, marks, lowerStaffY);
        drawAll(draft);
        const float needed = std::min(std::ceil(draft.canvas.neededLowerStaffY() - 0.05f), FurthestLowerStaffY);
        if (needed > lowerStaffY && round < 3) {
            lowerStaffY = needed;
            continue;
        }
        for (const int chord : draft.chords)
            chordOrigins[chord] = draft.originOf(music.chords[chord]);
        draft.row.shapes = draft.canvas.takeShapes();
        interruptBarLines(draft.row.shapes, lowerStaffY);
        // Beams last, or a coloured stem would cut through them.
        std::ranges::stable_partition(draft.row.shapes, [](const Shape &shape) { return shape.role != Shape::Beam; });
        draft.row.shapes.shrink_to_fit();
        const Box box = boxOf(draft.row.shapes);
        const float room = plan.isEndless ? 0 : RoomForPlayedNotes;
        draft.row.top = std::min(box.top, -room);
        draft.row.bottom = std::max(box.bottom, lowerStaffY + StaffHeight + room);
        return std::move(draft.row);
    }
}

}
