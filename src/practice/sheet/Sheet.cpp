#include "Sheet.h"

#include "engine/Design.h"
#include "practice/notation/Painter.h"

#include <QPainter>
#include <cmath>
#include <utility>

using notation::Shape;

Sheet::Sheet(QObject *parent) : QObject(parent)
{
    connect(&Design::get(), &Design::zoomChanged, this, &Sheet::layoutChanged); // the rows stay, their pixels don't
}

void Sheet::setScore(std::shared_ptr<const score::Score> score)
{
    m_score = score && !score->measures.empty() ? std::move(score) : nullptr;
    m_noteColours.clear();
    m_played.clear();
    layOut();
}

const notation::Layout *Sheet::layout() const { return m_fitted ? &m_fitted->layout : nullptr; }

void Sheet::setRowSize(QSizeF size)
{
    if (size.isEmpty() || size == m_rowSize) // an item is empty before it is placed
        return;
    m_rowSize = size;
    emit optionsChanged();
    layOut();
}

void Sheet::setLargestSpace(qreal pixels)
{
    if (std::exchange(m_largestSpace, pixels) == pixels)
        return;
    emit optionsChanged();
    layOut();
}

void Sheet::setEndless(bool isEndless)
{
    if (std::exchange(m_isEndless, isEndless) == isEndless)
        return;
    emit optionsChanged();
    layOut();
}

void Sheet::setInk(const QColor &ink)
{
    if (std::exchange(m_ink, ink) == ink)
        return;
    emit inkChanged();
    emit lookChanged();
}

void Sheet::layOut()
{
    m_fitted.reset();
    if (m_score) {
        const qreal largest = m_largestSpace > 0 ? m_largestSpace : m_rowSize.width() / 100;
        m_fitted = notation::fit(m_score, float(m_rowSize.width()), float(m_rowSize.height()), float(largest), m_isEndless);
        m_layoutWidth = m_fitted->layout.width();
        for (auto &[id, drawn] : m_played)
            engrave(drawn);
    }
    emit layoutChanged();
}

int Sheet::rowCount() const { return m_fitted ? int(m_fitted->layout.rows().size()) : 0; }

const notation::Row *Sheet::rowOf(int row) const
{
    return row >= 0 && row < rowCount() ? &m_fitted->layout.rows()[row] : nullptr;
}

bool Sheet::hasNote(int note) const { return m_score && note >= 0 && note < int(m_score->notes.size()); }

/// In pixels of the display, a whole number: only then are the staff lines evenly spaced.
qreal Sheet::spaceAt(qreal zoom) const
{
    const qreal exact = m_fitted->spacePx * zoom;
    return exact >= 4 ? std::floor(exact + 0.001) : exact;
}

/// The staves are centred, unless the row's ink would then be cut off.
QPoint Sheet::originAt(const notation::Row &row, qreal zoom) const
{
    const qreal space = spaceAt(zoom), height = m_rowSize.height() * zoom;
    const qreal x = m_isEndless ? 0 : (m_rowSize.width() * zoom - m_layoutWidth * space) / 2;
    const qreal centred = (height - (row.lowerStaffY + notation::StaffHeight) * space) / 2;
    const notation::Box frame = row.frame().grown(0, 0.25f);
    return {int(x), int(std::round(std::max(-frame.top * space, std::min(centred, height - frame.bottom * space))))};
}

qreal Sheet::space() const { return m_fitted ? spaceAt(Design::get().zoom()) / Design::get().zoom() : 0; }

QPointF Sheet::toItem(int row, notation::Point point) const
{
    const qreal zoom = Design::get().zoom();
    return rowOf(row) ? QPointF(originAt(*rowOf(row), zoom)) / zoom + QPointF(point.x, point.y) * space() : QPointF();
}

int Sheet::rowAt(double position) const { return m_fitted ? m_fitted->layout.rowAt(position) : 0; }

double Sheet::rowStart(int row) const { return rowOf(row) ? rowOf(row)->start : 0; }

double Sheet::rowEnd(int row) const { return rowOf(row) ? rowOf(row)->end : 0; }

qreal Sheet::xAt(int row, double position) const { return rowOf(row) ? toItem(row, {rowOf(row)->xAt(position), 0}).x() : 0; }

double Sheet::positionAt(int row, qreal x) const
{
    return rowOf(row) ? rowOf(row)->positionAt(float((x - toItem(row, {}).x()) / space())) : 0;
}

QRectF Sheet::stavesRect(int row) const
{
    const notation::Row *found = rowOf(row);
    return found ? measureRect(row, found->measures.front().measure) | measureRect(row, found->measures.back().measure)
                 : QRectF();
}

QRectF Sheet::measureRect(int row, int measure) const
{
    const notation::Row *found = rowOf(row);
    if (!found || measure < found->measures.front().measure || measure > found->measures.back().measure)
        return {};
    const notation::RowMeasure &part = found->measures[measure - found->measures.front().measure];
    return {toItem(row, {part.left, 0}), toItem(row, {part.right, found->lowerStaffY + notation::StaffHeight})};
}

int Sheet::rowOfNote(int note) const { return hasNote(note) ? layout()->placeOfNote(note).row : 0; }

QPointF Sheet::headOf(int note) const
{
    return hasNote(note) ? toItem(rowOfNote(note), layout()->placeOfNote(note).centre) : QPointF();
}

void Sheet::setNoteColour(int note, const QColor &colour)
{
    if (!hasNote(note) || m_noteColours.value(note) == colour)
        return;
    if (colour.isValid())
        m_noteColours.insert(note, colour);
    else
        m_noteColours.remove(note);
    const int row = rowOfNote(note);
    const notation::Box &ink = layout()->placeOfNote(note).ink;
    emit areaChanged(row, toItem(row, {ink.left, 0}).x(), toItem(row, {ink.right, 0}).x());
}

void Sheet::clearNoteColours()
{
    if (!std::exchange(m_noteColours, {}).isEmpty())
        emit lookChanged();
}

void Sheet::setPractisedHands(int playType)
{
    const Shape::Hand dimmed = playType == 1 ? Shape::Left : playType == 2 ? Shape::Right : Shape::Neither;
    if (std::exchange(m_dimmedHand, dimmed) != dimmed)
        emit lookChanged();
}

void Sheet::engrave(Drawn &drawn) const
{
    const PlayedNote &note = drawn.note;
    const notation::KeyPlace place =
        hasNote(note.like) ? layout()->placeLike(note.like) : layout()->placeOfKey(note.key, note.position);
    drawn.row = place.row;
    drawn.shapes = layout()->looseNote(place, rowOf(place.row)->xAt(note.position), note.type, note.caption.toStdString());
    notation::moveBy(drawn.shapes, std::min(0.0f, rowOf(place.row)->width - notation::boxOf(drawn.shapes).right), 0);
}

void Sheet::announce(const Drawn &drawn)
{
    const notation::Box box = notation::boxOf(drawn.shapes);
    emit areaChanged(drawn.row, toItem(drawn.row, {box.left, 0}).x(), toItem(drawn.row, {box.right, 0}).x());
}

void Sheet::setPlayedNote(int id, const PlayedNote &note)
{
    if (!m_fitted)
        return;
    removePlayedNote(id);
    Drawn &drawn = m_played[id] = {note};
    engrave(drawn);
    announce(drawn);
}

void Sheet::removePlayedNote(int id)
{
    if (const auto entry = m_played.extract(id))
        announce(entry.mapped());
}

void Sheet::clearPlayedNotes()
{
    if (!std::exchange(m_played, {}).empty())
        emit lookChanged();
}

QColor Sheet::colourOf(const Shape &shape) const
{
    if (const auto colour = m_noteColours.constFind(shape.note); colour != m_noteColours.cend())
        return *colour;
    // Paler ink is opaque too, or it would show dark where a stem and its head overlap.
    const auto paled = [&](float share) {
        const auto mix = [&](float ink, float paper) { return ink * share + paper * (1 - share); };
        const float paper = m_ink.lightnessF() < 0.5f ? 0.97f : 0.15f;
        return QColor::fromRgbF(mix(m_ink.redF(), paper), mix(m_ink.greenF(), paper), mix(m_ink.blueF(), paper));
    };
    if (shape.hand != Shape::Neither && shape.hand == m_dimmedHand)
        return paled(0.36f);
    return shape.style == Shape::Faint ? paled(0.65f) : shape.role == Shape::StaffLine ? paled(0.8f) : m_ink;
}

void Sheet::paintAt(QPainter &painter, int row, const QRect &areaPx, qreal zoom) const
{
    if (!rowOf(row))
        return;
    const notation::Frame frame{originAt(*rowOf(row), zoom) - areaPx.topLeft(), spaceAt(zoom), QRect({}, areaPx.size())};
    notation::paint(painter, rowOf(row)->shapes, frame, [this](const Shape &shape) { return colourOf(shape); });
    for (const auto &entry : m_played)
        if (const Drawn &drawn = entry.second; drawn.row == row)
            notation::paint(painter, drawn.shapes, frame, [&](const Shape &) { return drawn.note.colour; });
}

void Sheet::paint(QPainter &painter, int row, const QRect &areaPx) const { paintAt(painter, row, areaPx, Design::get().zoom()); }

QImage Sheet::picture(int row, const QColor &paper) const
{
    QImage image(m_rowSize.toSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(paper);
    QPainter painter(&image);
    paintAt(painter, row, image.rect(), 1);
    return image;
}
