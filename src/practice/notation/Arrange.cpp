// The inside of a column: seconds, voices that meet, rests beside notes, accidentals and dots.
#include "Music.h"

#include <set>
#include <utility>

namespace notation {
namespace {

constexpr float AccidentalGap = 0.22f, DotGap = 0.4f;

Box headBox(const Chord &chord, const Head &head)
{
    return metricsOf(chord.glyph()).box.scaled(chord.size).moved(head.x, head.y());
}

/// As long as it is without a beam.
Box stemBox(const Chord &chord)
{
    const float tip = chord.outerHead(chord.stemSide()).y() + float(chord.stemSide()) * stemLength(chord.type) * chord.size;
    return Box::around({chord.stemX(), chord.outerHead(-chord.stemSide()).y()}, {chord.stemX(), tip}).grown(StemThickness / 2, 0);
}

Box flagBox(const Chord &chord)
{
    const Box stem = stemBox(chord);
    return flagAt({stem.left, stem.edge(chord.stemSide())}, chord.type, chord.isStemUp, chord.size).box;
}

/// Whether the stem or flag of one chord lies on a head of another.
bool runsThrough(const Chord &chord, const Chord &other)
{
    if (!chord.hasStem || chord.spansStaves() || other.spansStaves())
        return false;
    const Box stem = (chord.hasFlag() ? stemBox(chord).united(flagBox(chord)) : stemBox(chord)).grown(0.1f, 0);
    return std::ranges::any_of(other.heads, [&](const Head &head) { return headBox(other, head).overlaps(stem); });
}

/// Going along the stem from its root, a head that is a second from an ordinary one moves to the other side.
void displaceSeconds(Chord &chord)
{
    const int count = int(chord.heads.size());
    const float shift = chord.headWidth() - StemThickness;
    for (int n = 1; n < count; ++n) {
        Head &head = chord.heads[chord.isStemUp ? count - 1 - n : n];
        const Head &before = chord.heads[chord.isStemUp ? count - n : n - 1];
        head.isDisplaced = !before.isDisplaced && head.staff == before.staff && std::abs(head.line - before.line) < 2;
        if (head.isDisplaced)
            head.x = chord.isStemUp ? shift : -shift;
    }
}

void shift(Chord &chord, float dx)
{
    chord.x += dx;
    for (Head &head : chord.heads)
        head.x += dx;
}

/// One staff of one column.
class StaffColumn {
public:
    StaffColumn(Music &music, Column &column, int staff) : m_score(music.score), m_column(column), m_staff(staff)
    {
        for (const int index : column.chords) {
            Chord &chord = music.chords[index];
            if (!chord.isHidden && (chord.heads.front().staff == staff || chord.heads.back().staff == staff))
                (chord.isRest ? m_rests : m_chords).push_back(&chord);
        }
        std::ranges::stable_partition(m_chords, &Chord::isStemUp);
    }

    void separateVoices()
    {
        for (size_t n = 1; n < m_chords.size(); ++n) {
            Chord &chord = *m_chords[n];
            if (n == 1 && m_chords[0]->isStemUp && !chord.isStemUp && !chord.spansStaves() && !m_chords[0]->spansStaves()) {
                separatePair(*m_chords[0], chord);
                continue;
            }
            for (size_t round = 0; round < n; ++round)
                for (size_t placed = 0; placed < n; ++placed)
                    shift(chord, clearance(*m_chords[placed], chord));
        }
    }

    void finish()
    {
        for (const Chord *chord : m_chords)
            collectInk(*chord);
        for (Chord *rest : m_rests)
            placeRest(*rest);
        placeDots();
        placeAccidentals();
        for (const Box &box : m_ink)
            m_column.reach(m_staff, box.left, box.right);
        for (Chord *chord : m_chords)
            reserveForMarks(*chord);
    }

private:
    bool canShareHead(const Chord &up, const Chord &down) const
    {
        const Head &a = up.heads.back(), &b = down.heads.front();
        const auto isAlone = [](const Chord &chord) { return std::ranges::none_of(chord.heads, &Head::isDisplaced); };
        return a.line == b.line && m_score.notes[a.note].ketCode == m_score.notes[b.note].ketCode && up.glyph() == down.glyph()
               && up.hasStem && down.hasStem && up.size == down.size && isAlone(up) && isAlone(down)
               && (up.dots == down.dots || up.beam != None || down.beam != None);
    }

    /// How far `moving` must go to the right so that its heads are off those of `placed` and off its stem.
    float clearance(const Chord &placed, const Chord &moving) const
    {
        float dx = 0;
        if (placed.isStemUp == moving.isStemUp && (runsThrough(placed, moving) || runsThrough(moving, placed)))
            dx = (placed.hasFlag() ? flagBox(placed).right : placed.x + placed.headWidth()) + 0.2f - moving.x;
        for (const Head &a : placed.heads)
            for (const Head &b : moving.heads)
                if (a.staff == m_staff && b.staff == m_staff && std::abs(a.line - b.line) < 2
                    && headBox(placed, a).grown(0, 1).overlaps(headBox(moving, b)))
                    dx = std::max(dx, headBox(placed, a).right + 0.1f - b.x);
        return dx;
    }

    void separatePair(Chord &up, Chord &down) const
    {
        const int distance = down.heads.front().line - up.heads.back().line;
        if (distance >= 2 || canShareHead(up, down))
            return;
        if (distance == 1 && up.dots <= down.dots) { // the two stems stand in one line
            shift(down, up.headWidth() - (up.hasStem && down.hasStem ? StemThickness : 0));
            shift(down, std::ranges::any_of(down.heads, &Head::isDisplaced) ? clearance(up, down) : 0);
        } else if (distance == 0 && down.dots > up.dots) { // the dotted head stands next to its dot
            shift(down, clearance(up, down) + 0.1f);
        } else { // the voices cross: each stem passes beside the other's heads
            shift(up, std::max(0.0f, down.headWidth() - up.headWidth()) + 0.35f);
            shift(up, clearance(down, up));
            shift(up, clearance(down, up));
            if (down.hasFlag() && runsThrough(down, up))
                shift(up, std::max(0.0f, down.flagRight() + 0.2f - up.x));
        }
    }

    void collectInk(const Chord &chord)
    {
        for (const Head &head : chord.heads) {
            if (head.staff != m_staff)
                continue;
            const Box box = headBox(chord, head);
            m_ink.push_back(box);
            m_headsRight = std::max(m_headsRight, box.right);
            if (head.line <= -2)
                m_ink.push_back(Box{box.left, float(head.line / 2), box.right, -1}.grown(LedgerOverhang - 0.1f, 0.08f));
            else if (head.line >= BottomLine + 2)
                m_ink.push_back(Box{box.left, 5, box.right, float(head.line / 2)}.grown(LedgerOverhang - 0.1f, 0.08f));
        }
        if (chord.hasStem && !chord.spansStaves())
            m_ink.push_back(stemBox(chord));
        if (chord.hasFlag())
            m_ink.push_back(flagBox(chord).grown(chord.isSlashed ? 0.25f : 0, 0).moved(chord.isSlashed ? -0.2f : 0, 0));
    }

    void placeRest(Chord &rest)
    {
        Head &place = rest.heads.front();
        const score::noteAttribute &note = m_score.notes[rest.note];
        if (note.step && rest.lean) // a height that is given for a voice alone is a leftover of editing
            place.line = std::clamp(lineOf(m_score, note), -8, 16) / 2 * 2;
        else
            place.line += (rest.type == score::NoteType::Whole ? 4 + 2 * rest.lean : 4) * rest.lean;
        const auto isInTheWay = [&](const Box &ink) { return ink.grown(0, 0.25f).sharesHeight(headBox(rest, place)); };
        for (int step = 0; step < 12 && std::ranges::any_of(m_ink, isInTheWay); ++step)
            place.line += rest.lean == Below ? 2 : -2;
        if (rest.isMeasureRest)
            return;
        const Box box = headBox(rest, place);
        m_ink.push_back(box);
        if (rest.dots) {
            rest.dotX = box.right + DotGap - 0.1f;
            place.dotLine = place.line + (rest.type == score::NoteType::Whole ? 1 : -1);
            m_column.reach(m_staff, 0, rest.dotX + DotStep * float(rest.dots));
        }
    }

    /// Dots stand in spaces, all of them to the right of all heads.
    void placeDots()
    {
        std::set<int> taken;
        float x = m_headsRight + DotGap;
        for (Chord *chord : m_chords)
            for (Head &head : chord->heads) {
                if (!chord->dots || head.staff != m_staff)
                    continue;
                const int first = chord->lean == Below ? 1 : -1;
                for (const int offset : {0, first, -first, 2, -2}) {
                    if (!isOnLine(head.line + offset) && taken.insert(head.line + offset).second) {
                        head.dotLine = head.line + offset;
                        break;
                    }
                }
            }
        for (const Chord *chord : m_chords)
            for (const int line : taken)
                if (chord->hasFlag() && flagBox(*chord).overlaps(Box{x, -0.5f, x + 0.4f, 0.5f}.moved(0, float(line) / 2)))
                    x = flagBox(*chord).right + 0.15f;
        for (Chord *chord : m_chords)
            if (chord->dots) {
                chord->dotX = std::max(chord->dotX, x);
                m_column.reach(m_staff, 0, x + DotStep * float(chord->dots) - 0.2f);
            }
    }

    /// From the outside in: the highest, the lowest, the second highest; each as near to the heads as there is room.
    void placeAccidentals()
    {
        std::vector<std::pair<Head *, float>> due;
        for (Chord *chord : m_chords)
            for (Head &head : chord->heads) {
                if (head.staff != m_staff || head.accidental == score::Accidental::None)
                    continue;
                const auto isSame = [&](const auto &other) {
                    return other.first->line == head.line && other.first->accidental == head.accidental;
                };
                if (due.size() >= 12 || std::ranges::any_of(due, isSame))
                    head.accidental = score::Accidental::None;
                else
                    due.emplace_back(&head, chord->size);
            }
        std::ranges::stable_sort(due, {}, [](const auto &entry) { return entry.first->line; });
        for (size_t n = 0; n < due.size(); ++n) {
            const auto [head, size] = due[n % 2 ? due.size() - 1 - n / 2 : n / 2];
            Box box = metricsOf(accidentalGlyph(head->accidental)).box.scaled(size);
            box = box.moved(std::min(0.0f, head->x) - AccidentalGap - box.right, head->y());
            for (bool isMoved = true; std::exchange(isMoved, false);)
                for (const Box &ink : m_ink)
                    if (ink.grown(0.1f, -0.01f).overlaps(box)) {
                        box = box.moved(ink.left - 0.16f - box.right, 0);
                        isMoved = true;
                    }
            head->accidentalX = box.left;
            m_ink.push_back(box);
        }
    }

    void reserveForMarks(Chord &chord)
    {
        if (chord.marks & score::Arpeggio) {
            for (const Box &box : m_ink)
                chord.arpeggioX = std::min(chord.arpeggioX, box.left - 0.45f);
            m_column.reach(m_staff, chord.arpeggioX - 0.8f, 0);
        }
        const bool tieMeetsFlag = chord.hasFlag() && (chord.lean || chord.heads.size() > 1);
        if (std::ranges::any_of(chord.heads, [&](const Head &head) { return m_score.notes[head.note].LiaisonBrather != None; }))
            m_column.reach(m_staff, 0, std::max({m_headsRight, chord.dotX + 0.4f, tieMeetsFlag ? chord.flagRight() : 0}) + 1.1f);
    }

    const score::Score &m_score;
    Column &m_column;
    const int m_staff;
    std::vector<Chord *> m_chords, m_rests;
    std::vector<Box> m_ink;
    float m_headsRight = 0;
};

}

void arrangeColumn(Music &music, Column &column)
{
    for (const int index : column.chords)
        displaceSeconds(music.chords[index]);
    StaffColumn upper(music, column, UpperStaff), lower(music, column, LowerStaff);
    upper.separateVoices();
    lower.separateVoices();
    upper.finish();
    lower.finish();
}

}
