// Beams: their slope and height, their further levels, and where the stems end on them.
#include "RowEngraver.h"

#include <cmath>

namespace notation {
namespace {
using score::Beam;

/// The part of a beam group that lies in one row.
class BeamDraft {
public:
    BeamDraft(RowDraft &draft, std::vector<const Chord *> chords) : m_draft(draft), m_chords(std::move(chords))
    {
        const Chord &first = *m_chords.front();
        m_side = first.stemSide();
        m_size = first.size;
        m_staff = first.outerHead(m_side).staff;
        for (const Chord *chord : m_chords) {
            m_levels = std::max(m_levels, flagsOf(chord->type));
            m_isKneed |= chord->stemSide() != m_side;
            m_crossesStaves |= chord->outerHead(chord->stemSide()).staff != m_staff;
        }
        if (m_crossesStaves)
            m_staff = m_side == Above ? UpperStaff : LowerStaff;
        m_left = xOf(0);
        m_length = std::max(0.1f, xOf(m_chords.size() - 1) - m_left);
    }

    void draw()
    {
        if (m_isKneed)
            placeBetweenHeads();
        else
            placeBeyondHeads();
        for (int level = 0; level < m_levels; ++level)
            drawLevel(level);
        for (size_t n = 0; n < m_chords.size(); ++n) {
            const int side = m_chords[n]->stemSide();
            const float middle = outer(side, yAt(xOf(n), 0), yAt(xOf(n), flagsOf(m_chords[n]->type) - 1));
            RowDraft::Reach &reach = m_draft.reachOf(*m_chords[n]);
            reach.stemTip = middle + float(side) * 0.15f * m_size; // within the beam, so that no corner shows on a slope
            reach.isBeamed = true;
        }
    }

private:
    float xOf(size_t n) const { return m_draft.stemXOf(*m_chords[n]); }
    /// Of the head that is nearest to the beam.
    float headY(size_t n) const { return m_draft.yOf(m_chords[n]->outerHead(m_chords[n]->stemSide())); }
    float riseAt(float x) const { return m_rise * (x - m_left) / m_length; }
    /// Of the middle of a level; the further levels lie towards the heads of the first chord.
    float yAt(float x, int level) const { return m_y + riseAt(x) - float(m_side * level) * BeamDistance * m_size; }

    /// A beam follows its outer notes, more gently than they go, and lies level if a note in between is nearer to it.
    float chooseRise() const
    {
        const float first = headY(0), last = headY(m_chords.size() - 1), nearest = outer(m_side, first, last);
        for (size_t n = 1; n + 1 < m_chords.size(); ++n) {
            const float beyond = float(m_side) * (headY(n) - nearest);
            const bool repeatsFarFromItsEnd = beyond == 0 && headY(nearest == first ? n - 1 : n + 1) != nearest;
            if (beyond > 0 || repeatsFarFromItsEnd)
                return 0;
        }
        const float steepest = m_length < 3 ? 0.5f : m_length < 5 ? 0.75f : m_length < 10 ? 1 : m_length < 18 ? 1.25f : 1.5f;
        return std::copysign(std::min(std::abs(last - first) / 2, steepest), last - first);
    }

    /// Keeps the middle of the innermost level at least `distance` beyond a point.
    void keepBeyond(Point point, float distance)
    {
        m_y = outer(m_side, m_y,
                    point.y - riseAt(point.x) + float(m_side) * (distance + float(m_levels - 1) * BeamDistance * m_size));
    }

    /// Rests and grace notes of the voice under the beam, and changes of clef.
    void clearWhatLiesBetween()
    {
        const Music &music = m_draft.music;
        for (int n = m_chords.front()->column + 1; n < m_chords.back()->column; ++n) {
            const auto clear = [&](const Box &box) {
                for (const float x : {box.left, box.right})
                    keepBeyond({x, box.edge(m_side)}, 0.65f);
            };
            for (const Shape &sign : music.columns[n].signs)
                if (sign.hand == handOf(m_staff))
                    clear(sign.box.moved(m_draft.columnX(n), m_draft.canvas.topOf(m_staff)));
            for (const int index : music.columns[n].chords) {
                const Chord &chord = music.chords[index];
                const Head &head = chord.outerHead(m_side);
                if (chord.voice != m_chords.front()->voice || head.staff != m_staff || chord.beam == m_chords.front()->beam)
                    continue;
                const float stem = chord.hasStem && chord.stemSide() == m_side ? 3 * chord.size : 0;
                clear(metricsOf(chord.glyph()).box.grown(0, stem).moved(m_draft.originOf(chord) + head.x, m_draft.yOf(head)));
            }
        }
    }

    /// As near to the heads as the stems allow.
    void placeNearest(float rise)
    {
        m_rise = rise;
        const float top = m_draft.canvas.topOf(m_staff), middle = top + StaffHeight / 2;
        m_y = float(-m_side) * 1000;
        for (size_t n = 0; n < m_chords.size(); ++n) {
            // Stems that point away from the staff are shorter, and so is one in the middle that holds a level beam up.
            const bool isOutward = float(m_side) * (headY(n) - middle) > 0, isInner = n > 0 && n + 1 < m_chords.size();
            const float length = (m_levels == 1 ? 3.0f : m_levels == 2 ? 2.5f : 2.25f) - (isOutward || isInner ? 0.25f : 0);
            keepBeyond({xOf(n), headY(n)}, length * m_size);
            for (const Head &head : m_chords[n]->heads)
                if (n > 0 && head.accidental != score::Accidental::None) {
                    const Box box = metricsOf(accidentalGlyph(head.accidental)).box.scaled(m_size);
                    keepBeyond(
                        {m_draft.originOf(*m_chords[n]) + head.accidentalX + box.right / 2, m_draft.yOf(head) + box.edge(m_side)},
                        0.6f * m_size);
                }
        }
        clearWhatLiesBetween();
        if (m_size == 1 && !m_chords.front()->lean && !m_crossesStaves) // stems of notes on ledger lines reach the middle line
            m_y = outer(m_side, m_y, outer(m_side, middle, middle - m_rise) - float(m_side) * BeamThickness / 2);
    }

    /// Within the staff each end of a beam sits on a line, straddles it or hangs from it. In mid-space it would leave slivers
    /// of paper, and a line between two beams would blot them into one.
    bool endsOnLines() const
    {
        for (int level = 0; level < std::min(m_levels, 2); ++level)
            for (const float x : {m_left, m_left + m_length}) {
                const float y = yAt(x, level) - m_draft.canvas.topOf(m_staff);
                if (y > -0.6f * float(level) && y < StaffHeight + 0.6f * float(level)
                    && std::abs(y - std::floor(y) - 0.5f) < 0.1f)
                    return false;
            }
        return true;
    }

    void placeBeyondHeads()
    {
        const float ideal = chooseRise();
        placeNearest(ideal);
        if (m_size < 1)
            return;
        // Stems may grow and the slope may change, by quarters of a space, until the ends are right.
        std::tuple best(1000.0f, m_y, m_rise);
        for (const float change : {0.0f, -0.25f, 0.25f}) {
            if (change != 0 && std::min(std::abs(ideal), std::abs(ideal) + change) < 0.2f) // level stays level, sloped sloped
                continue;
            placeNearest(ideal + (ideal < 0 ? -change : change));
            const float nearest = m_y;
            m_y = float(m_side) * std::ceil(float(m_side) * m_y * 4 - 0.3f) / 4;
            for (int step = 0; step < 4; ++step, m_y += float(m_side) * 0.25f)
                if (endsOnLines())
                    best = std::min(best, {std::abs(m_y - nearest) + std::abs(change) * (change > 0 ? 1.8f : 1.2f), m_y, m_rise});
        }
        std::tie(std::ignore, m_y, m_rise) = best;
    }

    void placeBetweenHeads()
    {
        const float stack = float(m_levels - 1) * BeamDistance * m_size;
        const auto roomWith = [&](float rise) {
            m_rise = rise;
            std::pair room(-1000.0f, 1000.0f);
            for (size_t n = 0; n < m_chords.size(); ++n) {
                const float y = headY(n) - riseAt(xOf(n));
                room = m_chords[n]->isStemUp ? std::pair(room.first, std::min(room.second, y))
                                             : std::pair(std::max(room.first, y), room.second);
            }
            return room;
        };
        const auto level = roomWith(0);
        const auto sloped = roomWith(std::copysign(std::min(1.5f, m_length / 6), headY(m_chords.size() - 1) - headY(0)));
        const auto [above, below] = sloped.second - sloped.first > level.second - level.first + 0.1f ? sloped : roomWith(0);
        const float leastStem = 2.5f * m_size + stack / 2;
        float middle = (above + below) / 2;
        if (m_crossesStaves) {
            const Canvas &canvas = m_draft.canvas;
            const float gapMiddle = (canvas.edgeOf(UpperStaff, Below) + canvas.edgeOf(LowerStaff, Above) - m_rise) / 2;
            if (below - above >= 2 * leastStem)
                middle = std::clamp(gapMiddle, above + leastStem, std::max(above + leastStem, below - leastStem));
            m_draft.canvas.widenBy(2 * leastStem - (below - above));
        }
        m_y = middle + float(m_side) * stack / 2;
    }

    Beam written(size_t n, int level) const { return m_draft.score.notes[m_chords[n]->note].beams[level]; }
    bool has(size_t n, int level) const { return flagsOf(m_chords[n]->type) > level; }
    bool joinsNext(size_t n, int level) const
    {
        if (n + 1 == m_chords.size() || !has(n + 1, level))
            return false;
        const Beam beam = written(n, level);
        return level == 0 || beam == Beam::None || beam == Beam::Begin || beam == Beam::Continue;
    }

    /// The far end of the stub of a note that has this level alone.
    float hookEnd(size_t n, int level) const
    {
        const bool completesDottedNote = n > 0 && m_chords[n - 1]->dots > 0; // it points there, whatever the file says
        const bool isForward =
            n == 0 || (n + 1 < m_chords.size() && written(n, level) == Beam::ForwardHook && !completesDottedNote);
        const float room = std::abs(xOf(isForward ? n + 1 : n - 1) - xOf(n));
        return xOf(n) + (isForward ? 1.0f : -1.0f) * std::min(1.15f * m_size, 0.6f * room);
    }

    void drawLevel(int level)
    {
        for (size_t first = 0; first < m_chords.size(); ++first) {
            if (!has(first, level))
                continue;
            size_t last = first;
            while (joinsNext(last, level))
                ++last;
            const float from = xOf(first), to = last > first ? xOf(last) : hookEnd(first, level);
            const float left = std::min(from, to) - StemThickness / 2, right = std::max(from, to) + StemThickness / 2;
            Shape beam = Shape::line(Shape::Beam, {left, yAt(left, level)}, {right, yAt(right, level)}, BeamThickness * m_size);
            beam.hand = m_crossesStaves ? Shape::Neither : handOf(m_staff);
            m_draft.canvas.add(std::move(beam), m_isKneed && m_crossesStaves ? Canvas::Bridge : m_staff);
            first = last;
        }
    }

    RowDraft &m_draft;
    const std::vector<const Chord *> m_chords;
    int m_side, m_staff, m_levels = 1;
    bool m_isKneed = false, m_crossesStaves = false;
    float m_size, m_left, m_length;
    float m_y = 0, m_rise = 0; // the middle of the first level at the first stem, and how much lower it is at the last
};

}

void drawBeams(RowDraft &draft)
{
    std::vector<std::vector<const Chord *>> groups;
    std::unordered_map<int, size_t> groupOfBeam;
    for (const int index : draft.chords) {
        const Chord &chord = draft.music.chords[index];
        if (chord.beam == None)
            continue;
        const auto [entry, isNew] = groupOfBeam.try_emplace(chord.beam, groups.size());
        if (isNew)
            groups.emplace_back();
        groups[entry->second].push_back(&chord);
    }
    for (std::vector<const Chord *> &chords : groups)
        if (chords.size() > 1) // one that a row's end has cut off gets a flag
            BeamDraft(draft, std::move(chords)).draw();
}

}
