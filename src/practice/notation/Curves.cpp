// Ties and slurs.
#include "RowEngraver.h"

#include <cmath>
#include <utility>

namespace notation {
namespace {

/// An arc between two points, bulging by `height` towards `side`. A long one has steeper ends and a flatter middle.
Shape arc(Shape::Role role, Point from, Point to, int side, float height)
{
    // At a length of 10 the control points stand 0.26 of the way in from the ends, from 32.5 on
    // 0.17.
    const float length = to.x - from.x, shoulder = std::clamp(0.3f - length / 250, 0.17f, 0.3f);
    // The middle of a cubic curve gets three quarters of the way to its inner control points,
    // hence 4/3 for an arc that rises by the full height.
    const float lift = float(side) * height * 4 / 3;
    // Leans the bulge of a slanting arc towards the perpendicular, by no more than half a shoulder
    // so that the control points stay between the ends.
    const float tilt =
        std::clamp(-lift * (to.y - from.y) / std::max(length, 0.5f) / 2, -length * shoulder / 2, length * shoulder / 2);
    const auto control = [&](float t) { return Point{std::lerp(from.x, to.x, t) + tilt, std::lerp(from.y, to.y, t) + lift}; };
    return Shape::curve(role, {from, control(shoulder), control(1 - shoulder), to}, CurveThickness * (length < 2.5f ? 0.8f : 1));
}

// Ties

const Head *headOf(const Chord &chord, int note)
{
    // Null if the chord is hidden or the head was left out; the tie is then not drawn.
    const auto head = std::ranges::find(chord.heads, note, &Head::note);
    return head == chord.heads.end() || chord.isHidden ? nullptr : &*head;
}

/// Away from the stem; in a chord the upper half upwards and the lower half downwards.
int tieSide(const Chord &chord, const Head &head, const Chord &next)
{
    const auto hasNeighbour = [&](int side) {
        return std::ranges::any_of(
            chord.heads, [&](const Head &other) { return other.staff == head.staff && other.line == head.line + side; });
    };
    if (hasNeighbour(Above) != hasNeighbour(Below)) // the ties of a second have no room to run side by side
        return hasNeighbour(Above) ? Below : Above;
    if (chord.lean)
        return chord.lean;
    // Heads are sorted from the top, so in a chord of three this gives -2, 0 and 2: up, undecided
    // and down. The head has to be an element of chord.heads itself, as its address gives the
    // index.
    const int fromMiddle = 2 * int(&head - chord.heads.data()) + 1 - int(chord.heads.size());
    if (fromMiddle)
        return fromMiddle < 0 ? Above : Below;
    return chord.heads.size() == 1 && chord.isStemUp != next.isStemUp ? Above : -chord.stemSide();
}

/// `towards` is 1 where the tie begins and -1 where it ends.
Point tieEnd(const RowDraft &draft, const Chord &chord, const Head &head, int side, int towards, bool isOutside)
{
    const float origin = draft.originOf(chord), y = draft.yOf(head), half = chord.headWidth() / 2;
    // A stem that points up stands at the right and meets the start of a tie; one that points down
    // stands at the left and meets the end.
    const bool meetsStem = chord.hasStem && chord.stemSide() == side && (towards > 0) == chord.isStemUp;
    const bool meetsFlag = towards > 0 && isOutside && chord.hasFlag() && chord.stemSide() == side;
    if (isOutside && !meetsStem && !meetsFlag)
        return {origin + head.x + half + float(towards) * 0.25f, y + float(side) * 0.75f};
    // An end that cannot stand over its head goes beside it, past whatever sticks out on the way.
    float reach = 0; // of the heads and dots that the tie would run into
    for (const Head &other : chord.heads)
        if (other.staff == head.staff && (&other == &head || other.line - head.line == side))
            reach = std::max(reach, float(towards) * (other.x - head.x));
    if (meetsFlag)
        reach = std::max(reach, chord.flagRight() - head.x - 2 * half);
    if (towards > 0 && chord.dots && (!isOutside || meetsFlag))
        reach = std::max(reach, chord.dotX + DotStep * float(chord.dots - 1) + 0.4f - head.x - 2 * half);
    return {origin + head.x + half + float(towards) * (half + reach + 0.2f), y + float(side) * (isOutside ? 0.75f : 0.25f)};
}

void addTie(RowDraft &draft, Point start, Point end, int side, float highest, int staff)
{
    if (end.x - start.x < 0.3f)
        return;
    float height = std::clamp(0.3f + (end.x - start.x) * 0.07f, 0.33f, highest);
    // Staff lines are at whole numbers from the top of the staff, and offLine is how far outwards
    // the crest is from the nearest one. At 0.1 the height grows by 0.17 to leave 0.27. At -0.1 a
    // height of 0.5 shrinks to 0.33, while one of 0.4 would get too flat and grows instead.
    const float crest = start.y + float(side) * height - draft.canvas.topOf(staff),
                offLine = float(side) * (crest - std::round(crest));
    if (crest > -0.3f && crest < StaffHeight + 0.3f && std::abs(offLine) < 0.27f) // its crest must not run along a line
        height += (offLine < 0 && height - 0.27f - offLine > 0.3f ? -0.27f : 0.27f) - offLine;
    Shape tie = arc(Shape::Tie, start, end, side, height);
    tie.hand = handOf(staff);
    draft.canvas.add(std::move(tie), staff);
}

void drawTie(RowDraft &draft, int fromNote, int toNote)
{
    const Chord &first = draft.chordOf(fromNote), &second = draft.chordOf(toNote);
    const Head *from = headOf(first, fromNote), *to = headOf(second, toNote);
    if (!from || !to || second.column <= first.column)
        return;
    const int side = tieSide(first, *from, second);
    // Both heads must be outermost, since the two ends share one form.
    const bool isOutside = from == &first.outerHead(side) && to == &second.outerHead(side);
    const float highest = isOutside ? 1.25f : 0.6f;
    // Worked out on demand, because a chord that this row does not hold has no place in it.
    const auto start = [&] { return tieEnd(draft, first, *from, side, 1, isOutside); };
    const auto end = [&] { return tieEnd(draft, second, *to, side, -1, isOutside); };
    const bool isInOneRow = draft.holds(first) && draft.holds(second);
    if (isInOneRow && from->staff == to->staff && std::abs(from->line - to->line) < 3)
        return addTie(draft, start(), end(), side, highest, from->staff);

    // In two halves: over the end of a row, or to another staff or clef.
    if (draft.holds(first)) {
        // A half reaches almost to the last bar line, but is at least 1 long even if the note
        // stands close to it, as far as the row has room.
        const float right = isInOneRow ? start().x + 1.6f : std::max(draft.lastBarX() - 0.4f, start().x + 1);
        addTie(draft, start(), {std::min(right, draft.row.width - 0.1f), start().y}, side, highest, from->staff);
    }
    if (draft.holds(second))
        addTie(draft, {isInOneRow ? end().x - 1.6f : draft.notesLeft() - 0.1f, end().y}, end(), side, highest, to->staff);
}

// Slurs

class SlurDraft {
public:
    SlurDraft(RowDraft &draft, const score::Slur &slur)
        : m_draft(draft), m_first(draft.chordOf(slur.firstNote)), m_last(draft.chordOf(slur.lastNote))
    {
        // Only the part of the slur in this row counts. In the columns of the two ends nothing but
        // the end chords themselves is taken; between them, all chords of either end's voice.
        const int firstColumn = std::max(m_first.column, draft.plan.firstColumn());
        for (int column = firstColumn; column <= std::min(m_last.column, draft.plan.endColumn() - 1); ++column)
            for (const int index : draft.music.columns[column].chords) {
                const Chord &chord = draft.music.chords[index];
                const bool isInner = column != m_first.column && column != m_last.column;
                if (&chord == &m_first || &chord == &m_last
                    || (isInner && (chord.voice == m_first.voice || chord.voice == m_last.voice)))
                    m_chords.push_back(&chord);
            }
        // The side is chosen from the chords gathered above, and the staff from the side, so these
        // steps cannot change places.
        m_side = chooseSide(slur.side);
        m_staff = (m_chords.empty() ? m_first : *m_chords.front()).outerHead(m_side).staff;
        for (const Chord *chord : m_chords) {
            const bool isAtBeam = chord->beam != None && chord->stemSide() == m_side;
            m_crossesStaves |=
                chord->outerHead(m_side).staff != m_staff || (isAtBeam && draft.music.beams[chord->beam].crossesStaves);
        }
    }

    void draw()
    {
        if (m_first.isHidden || m_last.isHidden || m_first.column >= m_last.column)
            return;
        placeEnds();
        const float length = m_to.x - m_from.x;
        if (length < 0.4f)
            return;
        findObstacles();

        // A slur clears what is under it by arching higher or by lifting its ends: whichever strays less from the plain one.
        const float plain = std::min(0.35f + 0.3f * std::sqrt(std::max(0.0f, length - 1.5f)), 2.2f);
        // At a length of 10.5 the plain arc is 1.25 high and the highest tried 2.625, with three
        // more in between. Raising the arc costs slightly more than lifting the ends by the same
        // sum.
        const float highest = std::clamp(length / 4, plain, 4.5f);
        std::optional<Shape> best;
        float leastCost = 0;
        for (int n = 0; n <= 4; ++n) {
            const float height = std::lerp(plain, highest, float(n) / 4);
            const auto [left, right] = liftsFor(height);
            const float cost = left + right + 1.1f * (height - plain);
            if (!best || cost < leastCost) {
                best = arc(Shape::Slur, {m_from.x, m_from.y + float(m_side) * left}, {m_to.x, m_to.y + float(m_side) * right},
                           m_side, height);
                leastCost = cost;
            }
            // Once no lift is needed, taller arcs can only cost more.
            if (left + right == 0)
                break;
        }
        if (leastCost > 30) // on top of a heap of others
            return;
        best->hand = m_crossesStaves ? Shape::Neither : handOf(m_staff);
        m_draft.canvas.add(std::move(*best), m_crossesStaves ? Canvas::Bridge : m_staff);
    }

private:
    int chooseSide(score::Side written) const
    {
        if (written != score::Side::Unsaid)
            return written == score::Side::Above ? Above : Below;
        if (m_first.lean || m_last.lean)
            return m_first.lean ? m_first.lean : m_last.lean;
        // A grace note bound to the note it leads to is slurred on the side away from its stem.
        if (m_first.isGrace && m_first.position == m_last.position)
            return -m_first.stemSide();
        // The row being drawn gathers only its own chords, so a broken slur asks just its two
        // ends.
        const bool isBroken = !m_draft.holds(m_first) || !m_draft.holds(m_last); // both rows must agree
        const auto isUp = [](const Chord *chord) { return chord->isRest || chord->isGrace || chord->isStemUp; };
        return isUp(&m_first) && isUp(&m_last) && (isBroken || std::ranges::all_of(m_chords, isUp)) ? Below : Above;
    }

    bool isAtStem(const Chord &chord) const { return chord.hasStem && chord.stemSide() == m_side; }

    Point endAt(const Chord &chord, int towards) const
    {
        const float x = isAtStem(chord) ? m_draft.stemXOf(chord) : m_draft.centreOf(chord);
        const Head &head = chord.outerHead(m_side);
        const score::noteAttribute &note = m_draft.score.notes[head.note];
        const bool meetsTie = !isAtStem(chord) && (towards > 0 ? note.LiaisonBrather : note.tiedFrom) != None;
        return {x + float(towards) * 0.1f, m_draft.reachOf(chord).at(m_side) + float(m_side) * (meetsTie ? 0.95f : 0.5f)};
    }

    /// An end at a bare stem slides down beside it when the other end is nearer to the heads.
    void slideAlongStem(const Chord &chord, Point &end, Point other, int towards) const
    {
        if (!isAtStem(chord) || chord.marks || m_draft.reachOf(chord).isBeamed || (towards > 0 && flagsOf(chord.type)))
            return;
        // The end comes no nearer to the head than 1.3. With the slur above, a head at 2, the
        // stem's end at -2 and the other end at 1, this end comes down to 0.5.
        const float nearest = m_draft.yOf(chord.outerHead(m_side)) + float(m_side) * 1.3f;
        const float y = outer(m_side, nearest, other.y + float(m_side) * 0.5f);
        if (float(m_side) * (end.y - y) > 0.5f)
            end = {end.x + float(towards) * 0.35f, y};
    }

    void placeEnds()
    {
        const bool begins = m_draft.holds(m_first), ends = m_draft.holds(m_last);
        const float outside = m_draft.canvas.edgeOf(m_staff, m_side) + float(m_side);
        // Where the slur runs on into another row its end stays outside the staff, and outside the
        // nearest chord if that reaches further.
        const auto openEnd = [&](float x, const Chord *near) {
            return Point{x, near ? outer(m_side, outside, endAt(*near, 0).y) : outside};
        };
        m_from = begins ? endAt(m_first, 1) : openEnd(m_draft.notesLeft() - 0.1f, m_chords.empty() ? nullptr : m_chords.front());
        m_to = ends ? endAt(m_last, -1) : openEnd(m_draft.lastBarX() - 0.4f, m_chords.empty() ? nullptr : m_chords.back());
        if (begins && ends) {
            // The second call sees the first end where the first call left it.
            slideAlongStem(m_first, m_from, m_to, 1);
            slideAlongStem(m_last, m_to, m_from, -1);
        } else if (m_to.x - m_from.x < 6) { // a stub stays at the height of its note
            (begins ? m_to.y : m_from.y) = (begins ? m_from.y : m_to.y) + float(m_side) * 0.4f;
        }
        // Over a width of 10 the ends may differ by 8.5, or by 15.5 across staves. The end that
        // lies further in is moved outwards, never the other inwards, so neither is pushed towards
        // its note.
        const float steepest = (m_to.x - m_from.x) * (m_crossesStaves ? 1.5f : 0.8f) + 0.5f;
        m_from.y = outer(m_side, m_from.y, m_to.y - float(m_side) * steepest);
        m_to.y = outer(m_side, m_to.y, m_from.y - float(m_side) * steepest);
    }

    void findObstacles()
    {
        // The 0.9 leaves out the notes under the two ends, which the ends clear already.
        float left = m_from.x + 0.9f, right = m_to.x - 0.9f;
        int staff = m_staff;
        // One that faces another voice clears its own notes only; so does one between the staves, until it reaches the outer one.
        const bool facesOtherVoice = m_first.lean == -m_side && m_last.lean == -m_side;
        if (m_crossesStaves || facesOtherVoice) {
            staff = m_side == Above ? UpperStaff : LowerStaff;
            // Starts as an empty range, from right back to left. If no chord widens it the count
            // below is not positive, and only the notes gathered here are obstacles.
            float outerLeft = right, outerRight = left;
            for (const Chord *chord : m_chords) {
                const float x = isAtStem(*chord) ? m_draft.stemXOf(*chord) : m_draft.centreOf(*chord);
                if (x > left && x < right)
                    for (const float dx : {-0.6f, 0.6f})
                        m_obstacles.push_back({x + dx, m_draft.reachOf(*chord).at(m_side)});
                if (chord->outerHead(m_side).staff == staff && !facesOtherVoice) {
                    outerLeft = std::min(outerLeft, x - 1.8f);
                    outerRight = std::max(outerRight, x + 0.6f);
                }
            }
            left = std::max(left, outerLeft);
            right = std::min(right, outerRight);
        }
        // Samples twice per unit of width. Where there is no ink the reach is far on the inner
        // side, so it asks for no lift.
        const int count = std::min(int(std::ceil((right - left) * 2)), 160);
        for (int n = 0; n < count; ++n) {
            const float from = std::lerp(left, right, float(n) / float(count)),
                        to = std::lerp(left, right, float(n + 1) / float(count));
            m_obstacles.push_back({(from + to) / 2, m_draft.canvas.inkReach(staff, m_side, from, to)});
        }
        // The walk along the curve in liftsFor goes forward only and needs this order.
        std::ranges::sort(m_obstacles, {}, &Point::x);
    }

    /// How far the left and the right end must move outwards for an arc of this height to clear all obstacles.
    std::pair<float, float> liftsFor(float height) const
    {
        const Shape curve = arc(Shape::Slur, m_from, m_to, m_side, height);
        std::vector<Point> lacks; // how far along, and how much is missing there
        constexpr int Steps = 24;
        int step = 1;
        Point before = m_from, after = curve.pointAt(1.0f / Steps);
        // Obstacles and curve are followed side by side; the curve's height at an obstacle is read
        // from the straight piece between two of its 24 steps.
        for (const Point &obstacle : m_obstacles) {
            while (after.x < obstacle.x && step < Steps)
                before = std::exchange(after, curve.pointAt(float(++step) / Steps));
            const float y = std::lerp(before.y, after.y,
                                      std::clamp((obstacle.x - before.x) / std::max(after.x - before.x, 0.01f), 0.0f, 1.0f));
            if (const float lack = float(m_side) * (obstacle.y - y) + 0.45f; lack > 0)
                lacks.push_back({(obstacle.x - m_from.x) / (m_to.x - m_from.x), lack});
        }
        // The worst spot goes first, as its lift may cover the lesser ones.
        std::ranges::sort(lacks, std::greater(), &Point::y);
        float left = 0, right = 0;
        for (const auto [along, lack] : lacks) {
            // A lift shared out by position raises the curve at that point by only a part, which
            // the divisor makes up for. Lacking 1 in the middle gives 1 / 0.5 = 2, so both ends go
            // outwards by 1; a lack of 1 right at the left end moves that end alone, by 1.
            const float missing =
                std::max(0.0f, lack - std::lerp(left, right, along)) / (along * along + (1 - along) * (1 - along));
            left += missing * (1 - along);
            right += missing * along;
        }
        return {left, right};
    }

    RowDraft &m_draft;
    const Chord &m_first, &m_last;
    std::vector<const Chord *> m_chords; // of its voice, in this row
    int m_side, m_staff;
    bool m_crossesStaves = false;
    Point m_from, m_to;
    std::vector<Point> m_obstacles; // from left to right
};

}

void drawTies(RowDraft &draft)
{
    for (const int chord : draft.chords)
        for (const Head &head : draft.music.chords[chord].heads) {
            const score::noteAttribute &note = draft.score.notes[head.note];
            if (note.LiaisonBrather != None)
                drawTie(draft, head.note, note.LiaisonBrather);
            // A tie that comes from another row has no first chord here to start it, so its half
            // is drawn from the end. If this row holds both notes, the test above draws the tie
            // from its first one.
            if (note.tiedFrom != None && !draft.holds(draft.chordOf(note.tiedFrom)))
                drawTie(draft, note.tiedFrom, head.note);
        }
}

void drawSlurs(RowDraft &draft)
{
    std::vector<int> slurs = draft.marks.slurs; // short ones first, so that they lie within the long ones
    std::ranges::stable_sort(slurs, {}, [&](int index) {
        const score::Slur &slur = draft.score.slurs[index];
        return draft.chordOf(slur.lastNote).column - draft.chordOf(slur.firstNote).column;
    });
    // Each slur adds its arc to the canvas, where the next one finds it as ink to clear.
    for (const int slur : slurs)
        SlurDraft(draft, draft.score.slurs[slur]).draw();
}

}
