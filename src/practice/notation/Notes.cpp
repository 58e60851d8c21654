// Heads, stems, rests and the marks that belong to a single chord.
#include "RowEngraver.h"

#include <cmath>

namespace notation {
namespace {
using score::NoteType;

class ChordDrawer {
public:
    ChordDrawer(RowDraft &draft, const Chord &chord)
        : m_draft(draft), m_chord(chord), m_x(draft.originOf(chord)), m_reach(draft.reachOf(chord))
    {}

    void draw()
    {
        const Box glyph = metricsOf(m_chord.glyph()).box.scaled(m_chord.size);
        m_reach.top = m_draft.yOf(m_chord.heads.front()) + glyph.top;
        m_reach.bottom = m_draft.yOf(m_chord.heads.back()) + glyph.bottom;
        if (m_chord.isRest) {
            drawRestLine();
        } else {
            for (const int staff : {UpperStaff, LowerStaff})
                for (const int side : {Above, Below})
                    drawLedgerLines(staff, side);
        }
        if (m_chord.hasStem)
            drawStem();
        for (const Head &head : m_chord.heads)
            drawHead(head);
        if (m_chord.marks & score::Arpeggio && !m_chord.isRest)
            drawArpeggio();
    }

private:
    void add(Shape shape, const Head &head, bool isBridge = false)
    {
        const int twin = m_draft.score.notes[head.note].twinOf; // two voices on one key are coloured as one
        shape.note = shape.role == Shape::LedgerLine ? None : twin != None ? twin : head.note;
        shape.hand = handOf(head.staff);
        m_draft.canvas.add(std::move(shape), isBridge ? Canvas::Bridge : head.staff);
    }

    void drawHead(const Head &head)
    {
        const float y = m_draft.yOf(head), size = m_chord.size;
        add(Shape::symbol(m_chord.isRest ? Shape::Rest : Shape::Head, m_chord.glyph(), {m_x + head.x, y}, size), head);
        if (head.accidental != score::Accidental::None)
            add(Shape::symbol(Shape::Accidental, accidentalGlyph(head.accidental), {m_x + head.accidentalX, y}, size), head);
        for (int dot = 0; head.dotLine && dot < m_chord.dots; ++dot) {
            const Point origin{m_x + m_chord.dotX + float(dot) * DotStep, y + float(*head.dotLine - head.line) / 2};
            add(Shape::symbol(Shape::Dot, Glyph::AugmentationDot, origin, size), head);
        }
    }

    /// A whole or half rest outside the staff needs a line to hang from or to sit on.
    void drawRestLine()
    {
        const Head &place = m_chord.heads.front();
        if (m_chord.type <= NoteType::Half && (place.line < 0 || place.line > BottomLine))
            add(ledgerLine(m_x, m_x + m_chord.headWidth(), m_draft.yOf(place)), place);
    }

    /// Each is as wide as the heads on it and beyond it.
    void drawLedgerLines(int staff, int side)
    {
        for (int line = side == Above ? -2 : BottomLine + 2;; line += 2 * side) {
            const Head *any = nullptr;
            float left = 1000, right = -1000;
            for (const Head &head : m_chord.heads)
                if (head.staff == staff && side * (head.line - line) >= 0) {
                    any = &head;
                    left = std::min(left, head.x);
                    right = std::max(right, head.x + m_chord.headWidth());
                }
            if (!any)
                return;
            add(ledgerLine(m_x + left, m_x + right, m_draft.canvas.topOf(staff) + float(line) / 2, m_chord.size), *any);
        }
    }

    float freeStemTip() const
    {
        const int side = m_chord.stemSide();
        const Head &head = m_chord.outerHead(side);
        const float y = m_draft.yOf(head), middle = m_draft.canvas.topOf(head.staff) + StaffHeight / 2;
        float length = stemLength(m_chord.type) * m_chord.size;
        if (m_chord.size < 1)
            return y + float(side) * length;
        if (flagsOf(m_chord.type) == 0) // the further it points out of the staff, the shorter it is
            length -= std::clamp(float(side) * (y - middle) / 3, 0.0f, 0.75f);
        else if (side == Below)
            length += 0.25f; // or the flag would touch the head
        return outer(side, y + float(side) * length, middle);
    }

    void drawStem()
    {
        const int side = m_chord.stemSide();
        if (!m_reach.isBeamed)
            m_reach.stemTip = freeStemTip();
        const Head &root = m_chord.outerHead(-side);
        const float x = m_x + m_chord.stemX(), tip = m_reach.stemTip;
        const float rootY = m_draft.yOf(root) + float(side) * StemAnchorY * m_chord.size;
        const Box stem = Box::around({x, rootY}, {x, tip}).grown(StemThickness / 2, 0);
        const bool pointsInwards = (root.staff == UpperStaff) == (side == Below);
        const bool isBridge =
            m_chord.spansStaves() || (m_reach.isBeamed && pointsInwards && m_draft.music.beams[m_chord.beam].crossesStaves);
        add(Shape::rectangle(Shape::Stem, stem), root, isBridge);
        m_reach.at(side) = tip + (m_reach.isBeamed ? float(side) * 0.1f : 0);
        if (m_reach.isBeamed || flagsOf(m_chord.type) == 0)
            return;
        add(flagAt({stem.left, tip}, m_chord.type, m_chord.isStemUp, m_chord.size), root, isBridge);
        if (m_chord.isSlashed) {
            const auto at = [&](float dx, float fromTip) { return Point{x + dx, tip - float(side) * fromTip}; };
            add(Shape::line(Shape::Stroke, at(-0.45f, 1.6f), at(0.85f, 0.55f), RuleThickness), root);
        }
    }

    void drawArpeggio()
    {
        const GlyphMetrics &wiggle = metricsOf(Glyph::WiggleArpeggiatoUp);
        const float top = m_draft.yOf(m_chord.heads.front()) - 0.6f, bottom = m_draft.yOf(m_chord.heads.back()) + 0.6f;
        const int count = int(std::ceil((bottom - top) / wiggle.advance));
        for (int n = 0; n < count; ++n) {
            const Point origin{m_x + m_chord.arpeggioX, (top + bottom + float(count - 2 * n) * wiggle.advance) / 2};
            const Box box = Box{wiggle.box.top, -wiggle.box.right, wiggle.box.bottom, -wiggle.box.left}.moved(origin.x, origin.y);
            add({.role = Shape::Wiggle, .glyph = Glyph::WiggleArpeggiatoUp, .box = box, .points = {origin}},
                m_chord.heads.front(), m_chord.spansStaves());
        }
    }

    RowDraft &m_draft;
    const Chord &m_chord;
    const float m_x;
    RowDraft::Reach &m_reach;
};

Shape centredMark(Glyph glyph, float x, int staff, float size = 1)
{
    Shape mark = Shape::symbol(Shape::Mark, glyph, {}, size);
    mark.moveBy(x - mark.box.centre().x, -mark.box.centre().y);
    mark.hand = handOf(staff);
    return mark;
}

/// Staccato dots and tenuto lines stay by the note, in a space if they are within the staff.
void addCloseMark(RowDraft &draft, const Chord &chord, Glyph glyph, int side)
{
    const int staff = chord.outerHead(side).staff;
    const bool isAtStem = chord.hasStem && side == chord.stemSide();
    Shape mark = centredMark(glyph, isAtStem ? draft.stemXOf(chord) : draft.centreOf(chord), staff,
                             glyph == Glyph::ArticStaccatoAbove ? 1.15f : 1);
    float &reach = draft.reachOf(chord).at(side);
    float y = reach + float(side) * 0.49f - draft.canvas.topOf(staff);
    if (y > -0.4f && y < StaffHeight + 0.4f)
        y = float(side) * (std::ceil(float(side) * y - 0.5f) + 0.5f);
    mark.moveBy(0, draft.canvas.topOf(staff) + y);
    reach = mark.box.edge(side);
    draft.canvas.add(std::move(mark), staff);
}

/// Outside the staff and all ink there.
void stackMark(RowDraft &draft, const Chord &chord, Glyph glyph, int side, float leastFromStaff = 0)
{
    const int staff = chord.outerHead(side).staff;
    Shape mark = centredMark(glyph, draft.centreOf(chord), staff);
    draft.canvas.keepWithin({&mark, 1});
    if (draft.canvas.stack({&mark, 1}, staff, side, 0.35f, leastFromStaff))
        draft.reachOf(chord).at(side) = mark.box.edge(side);
}

}

void drawChords(RowDraft &draft)
{
    for (const int chord : draft.chords)
        ChordDrawer(draft, draft.music.chords[chord]).draw();
}

void drawArticulations(RowDraft &draft)
{
    for (const int index : draft.chords) {
        const Chord &chord = draft.music.chords[index];
        if (!chord.marks || chord.isRest)
            continue;
        const int side = chord.lean ? chord.lean : -chord.stemSide(), below = side == Below;
        if (chord.marks & score::Staccato)
            addCloseMark(draft, chord, Glyph::ArticStaccatoAbove, side);
        if (chord.marks & score::Tenuto)
            addCloseMark(draft, chord, Glyph::ArticTenutoAbove, side);
        if (chord.marks & score::Staccatissimo)
            stackMark(draft, chord, Glyph::ArticStaccatissimoAbove + below, side);
        if (chord.marks & score::Accent)
            stackMark(draft, chord, Glyph::ArticAccentAbove + below, side);
        if (chord.marks & score::StrongAccent)
            stackMark(draft, chord, Glyph::ArticMarcatoAbove + (chord.lean == Below), chord.lean ? chord.lean : Above);
    }
}

void drawOrnaments(RowDraft &draft)
{
    static constexpr std::pair<score::Mark, Glyph> ornaments[] = {{score::Trill, Glyph::OrnamentTrill},
                                                                  {score::Turn, Glyph::OrnamentTurn},
                                                                  {score::Mordent, Glyph::OrnamentMordent},
                                                                  {score::InvertedMordent, Glyph::OrnamentShortTrill}};
    for (const int index : draft.chords) {
        const Chord &chord = draft.music.chords[index];
        for (const auto &[mark, glyph] : ornaments)
            if (chord.marks & mark)
                stackMark(draft, chord, glyph, chord.lean ? chord.lean : Above, 0.7f);
        if (chord.marks & score::Fermata) {
            const int side = chord.lean ? chord.lean : chord.staff == UpperStaff ? Above : Below;
            stackMark(draft, chord, Glyph::FermataAbove + (side == Below), side, 0.7f);
        }
    }
}

void drawFingerings(RowDraft &draft, bool ofSlurEnds)
{
    for (const int index : draft.chords) {
        const Chord &chord = draft.music.chords[index];
        if (!chord.hasFingering || chord.endsSlur != ofSlurEnds)
            continue;
        // Above the right hand and below the left, in the order of the heads.
        const int side = chord.lean ? chord.lean : chord.staff == UpperStaff ? Above : Below;
        for (size_t n = 0; n < chord.heads.size(); ++n) {
            const Head &head = chord.heads[side == Above ? chord.heads.size() - 1 - n : n];
            const int finger = draft.score.notes[head.note].fingering;
            if (finger <= 0)
                continue;
            Shape mark = finger <= 5 ? centredMark(Glyph::Fingering0 + finger, 0, head.staff, 1.15f)
                                     : Shape::label(std::to_string(finger), {}, 1.55f, Shape::Bold);
            mark.moveBy(draft.centreOf(chord) - mark.box.centre().x, 0);
            mark.hand = handOf(head.staff);
            draft.canvas.keepWithin({&mark, 1});
            draft.canvas.stack({&mark, 1}, head.staff, side, 0.35f, 0.6f);
        }
    }
}

}
