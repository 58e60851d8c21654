#include "Signs.h"

#include <string_view>

namespace notation {
namespace {
using score::BarStyle;
using score::Clef;
using score::Measure;

constexpr double BeyondTheEnd = 1e18;

std::array<Clef, 2> clefsAt(const Measure &measure, double sumDuration)
{
    return {measure.clefAt(true, sumDuration), measure.clefAt(false, sumDuration)};
}

bool hasOtherTime(const Measure &a, const Measure &b)
{
    return a.beats != b.beats || a.beat_type != b.beat_type || a.timeSymbol != b.timeSymbol;
}

/// The line of the nth sharp or flat of a key signature.
int signatureLine(const Clef &clef, bool isSharp, int n)
{
    static constexpr int sharps[] = {0, 3, -1, 2, 5, 1, 4}, flats[] = {4, 1, 5, 2, 6, 3, 7}; // under a treble clef
    const int shift = ((lineOf(0, {clef.sign, clef.line}) - 10) % 7 + 10) % 7 - 3;
    const int line = (isSharp ? sharps : flats)[n] + shift;
    return line < -1 ? line + 7 : line;
}

}

void SignRun::add(Shape shape, int staff)
{
    shape.hand = handOf(staff);
    shape.moveBy(0, staff == LowerStaff ? m_lowerStaffY : 0);
    m_shapes.push_back(std::move(shape));
}

void SignRun::addClef(const Clef &clef, int staff, float size)
{
    const int variant = clef.octaveChange < 0 ? 1 : clef.octaveChange > 0 ? 2 : 0;
    const Glyph glyph = clef.sign == 'C' ? Glyph::CClef : (clef.sign == 'F' ? Glyph::FClef : Glyph::GClef) + variant;
    add(Shape::symbol(Shape::Signature, glyph, {m_x, float(5 - clef.line)}, size), staff);
}

void SignRun::addClefChanges(const Clefs &before, const Clefs &now)
{
    for (const int staff : {UpperStaff, LowerStaff})
        if (before[staff] != now[staff])
            addClef(now[staff], staff, ClefChangeSize);
    if (before != now)
        m_x += widthOf(Glyph::CClef) * ClefChangeSize + 0.5f;
}

void SignRun::addKey(const Clefs &clefs, int before, int fifths)
{
    if (!before && !fifths)
        return;
    const auto addSigns = [&](Glyph glyph, bool isSharp, int first, int end) {
        for (int n = first; n < end; ++n) {
            for (const int staff : {UpperStaff, LowerStaff})
                add(Shape::symbol(Shape::Signature, glyph, {m_x, float(signatureLine(clefs[staff], isSharp, n)) / 2}), staff);
            m_x += widthOf(glyph) + (glyph == Glyph::AccidentalNatural ? 0.3f : 0.1f);
        }
    };
    m_x += 0.8f;
    addSigns(Glyph::AccidentalNatural, before > 0, before * fifths > 0 ? std::abs(fifths) : 0, std::abs(before));
    addSigns(fifths > 0 ? Glyph::AccidentalSharp : Glyph::AccidentalFlat, fifths > 0, 0, std::abs(fifths));
}

void SignRun::addTime(const Measure &measure)
{
    std::vector<std::pair<Shapes, float>> lines;
    if (measure.timeSymbol == score::TimeSymbol::Numbers)
        lines = {{digits(Shape::Signature, Glyph::TimeSig0, measure.beats), 1},
                 {digits(Shape::Signature, Glyph::TimeSig0, measure.beat_type), 3}};
    else
        lines = {
            {{Shape::symbol(Shape::Signature,
                            measure.timeSymbol == score::TimeSymbol::Cut ? Glyph::TimeSigCutCommon : Glyph::TimeSigCommon, {})},
             2}};
    const float width = std::max(boxOf(lines.front().first).width(), boxOf(lines.back().first).width());
    m_x += 0.9f;
    for (auto &[shapes, y] : lines) {
        moveBy(shapes, m_x + width / 2 - boxOf(shapes).centre().x, y);
        for (const int staff : {UpperStaff, LowerStaff})
            for (const Shape &shape : shapes)
                add(shape, staff);
    }
    m_x += width;
}

void SignRun::addChangedSignatures(const Measure &before, const Measure &measure)
{
    if (const int fifths = before.fifthsAt(BeyondTheEnd); fifths != measure.fifths)
        addKey(clefsAt(measure, 0), fifths, measure.fifths);
    if (hasOtherTime(before, measure))
        addTime(measure);
}

void SignRun::addBar(float thickness)
{
    const Box box{m_x, 0, m_x + thickness, m_lowerStaffY + StaffHeight};
    m_shapes.push_back(Shape::rectangle(Shape::BarLine, box));
    m_x += thickness;
}

void SignRun::addDashedBar()
{
    for (float y = 0; y < m_lowerStaffY + StaffHeight; ++y)
        m_shapes.push_back(Shape::rectangle(Shape::BarLine, {m_x, y + 0.2f, m_x + ThinBarThickness, y + 0.8f}));
    m_x += ThinBarThickness;
}

void SignRun::addRepeatDots()
{
    for (const int staff : {UpperStaff, LowerStaff})
        for (const float y : {1.5f, 2.5f})
            add(Shape::symbol(Shape::Signature, Glyph::RepeatDot, {m_x, y}), staff);
    m_x += widthOf(Glyph::RepeatDot);
}

void SignRun::open(const score::Score &score, int index, double sumDuration, bool startsRow)
{
    const Measure &measure = score.measures[index];
    if (startsRow) {
        const Clefs clefs = clefsAt(measure, sumDuration);
        m_x += 0.9f;
        for (const int staff : {UpperStaff, LowerStaff})
            addClef(clefs[staff], staff, 1);
        m_x += widthOf(Glyph::CClef);
        addKey(clefs, 0, measure.fifthsAt(sumDuration));
        if (sumDuration == 0 && (index == 0 || hasOtherTime(score.measures[index - 1], measure)))
            addTime(measure);
    } else if (sumDuration == 0) {
        addChangedSignatures(score.measures[index - 1], measure);
    }
    if (measure.startsRepeat && sumDuration == 0) {
        // Where nothing stands between, the sign takes the place of the bar line, or shares the thick line of a repeat's end.
        m_x += m_x > 0 ? 0.9f : -ThickBarThickness;
        addBar(ThickBarThickness);
        m_x += BarSeparation;
        addBar(ThinBarThickness);
        m_x += 0.3f;
        addRepeatDots();
    } else if (m_x > 0) {
        m_x += 0.6f;
    }
}

void SignRun::close(const score::Score &score, int index, bool endsRow)
{
    const Measure &measure = score.measures[index];
    const Measure *next = index + 1 < int(score.measures.size()) ? &score.measures[index + 1] : nullptr;
    if (next)
        addClefChanges(clefsAt(measure, BeyondTheEnd), clefsAt(*next, 0));
    BarStyle style = measure.barLine;
    if (measure.endsRepeat || (!next && style == BarStyle::Regular))
        style = BarStyle::Final;
    if (measure.endsRepeat) {
        addRepeatDots();
        m_x += 0.3f;
    }
    if (style == BarStyle::Double || style == BarStyle::Final || style == BarStyle::HeavyLight) {
        addBar(style == BarStyle::HeavyLight ? ThickBarThickness : ThinBarThickness);
        m_x += BarSeparation;
    }
    if (style == BarStyle::Dashed)
        addDashedBar();
    else if (style != BarStyle::None)
        addBar(style == BarStyle::Final ? ThickBarThickness : ThinBarThickness);
    const float barX = m_x;
    if (next && endsRow)
        addChangedSignatures(measure, *next);
    if (m_x > barX)
        m_x += 0.5f;
}

void SignRun::change(const Measure &measure, double sumDuration)
{
    const double before = sumDuration - 1.0 / 2048;
    addClefChanges(clefsAt(measure, before), clefsAt(measure, sumDuration));
    if (measure.fifthsAt(before) != measure.fifthsAt(sumDuration))
        addKey(clefsAt(measure, sumDuration), measure.fifthsAt(before), measure.fifthsAt(sumDuration));
}

Shapes dynamicShapes(const std::string &letters)
{
    constexpr std::string_view Known = "pmfrszn";
    constexpr float Size = 0.92f;
    if (letters.empty() || letters.size() > 8 || letters.find_first_not_of(Known) != std::string::npos)
        return {};
    Shapes shapes;
    float x = 0;
    for (const char letter : letters) {
        const Glyph glyph = Glyph::DynamicPiano + int(Known.find(letter));
        shapes.push_back(Shape::symbol(Shape::Mark, glyph, {x, 0.5f}, Size));
        x += (metricsOf(glyph).advance - (letter == 'f' ? 0.42f : letter == 'm' ? 0.1f : 0)) * Size; // an f leans over the next
    }
    moveBy(shapes, -boxOf(shapes).centre().x, 0);
    return shapes;
}

}
