#include "practice/staff/PlayedNoteLayer.h"

#include "practice/judge/PlayedNoteText.h"
#include "practice/score/PianoTool.h"

#include <bit>

static constexpr QColor PaleInk{0xb4, 0xaa, 0x9d}, FilledInColour{0x9c, 0xcd, 0xae};

PlayedNoteLayer::PlayedNoteLayer(StaffRun &run, Sheet &sheet) : m_run(run), m_sheet(sheet), m_ink(sheet.ink())
{
    Performance &performance = run.performance;
    performance.place = [this](PlayedNote &note) { place(note); };
    m_subscriptions.push_back(performance.noteChanged.subscribe([this](int index) { drawNote(m_sheet, index, m_isDetailed); }));
    m_subscriptions.push_back(performance.markChanged.subscribe([this](int note) { drawMark(m_sheet, note, m_isDetailed); }));
    m_subscriptions.push_back(performance.replaced.subscribe([this] {
        m_showsSaved = std::exchange(m_isLoadingSaved, false);
        drawAll(m_sheet, m_isDetailed);
    }));
}

void PlayedNoteLayer::setDetailed(bool isDetailed)
{
    if (std::exchange(m_isDetailed, isDetailed) != isDetailed)
        drawAll(m_sheet, isDetailed);
}

void PlayedNoteLayer::showSaved(const QString &playedNoteText)
{
    m_isLoadingSaved = true;
    m_run.performance.show(readNoteText(playedNoteText.toStdString()));
}

std::unique_ptr<Sheet> PlayedNoteLayer::snapshot() const
{
    auto copy = std::make_unique<Sheet>();
    copy->showLike(m_sheet);
    drawAll(*copy, true);
    return copy;
}

int PlayedNoteLayer::headOf(const PlayedNote &note) const
{
    return note.tagetNote < 0 ? score::None : m_run.chart.notes()[note.tagetNote].heads[0];
}

void PlayedNoteLayer::place(PlayedNote &note) const
{
    const notation::Layout *layout = m_sheet.layout();
    const int head = headOf(note);
    const notation::KeyPlace place =
        head == score::None ? layout->placeOfKey(note.keyCode, m_run.positionAt(note.time())) : layout->placeLike(head);
    note.y = float((place.isUp ? 130 : -50) - 10 * (place.line - 7 * place.octavesOff));
    note.isStemUp = head == score::None ? place.line > 4 : layout->placeOfNote(head).isStemUp;
    note.alter = place.accidental == score::Accidental::Sharp ? 1 : place.accidental == score::Accidental::Flat ? -1 : 0;
}

void PlayedNoteLayer::drawAll(Sheet &sheet, bool isDetailed) const
{
    sheet.setInk(isDetailed ? PaleInk : m_ink);
    sheet.clearNoteColours();
    sheet.clearPlayedNotes();
    for (size_t note = 0; note < m_run.chart.notes().size(); ++note)
        if (m_run.performance.markOf(int(note)) != Performance::Mark::None)
            drawMark(sheet, int(note), isDetailed);
    for (size_t index = 0; index < m_run.performance.notes().size(); ++index)
        drawNote(sheet, int(index), isDetailed);
}

void PlayedNoteLayer::drawMark(Sheet &sheet, int note, bool isDetailed) const
{
    QColor colour;
    switch (m_run.performance.markOf(note)) {
    case Performance::Mark::None: break;
    case Performance::Mark::Missed: colour = MissedColour; break;
    case Performance::Mark::Right: colour = isDetailed ? QColor() : RightColour; break;
    case Performance::Mark::FilledIn: colour = FilledInColour; break;
    }
    for (int head : m_run.chart.notes()[note].heads)
        sheet.setNoteColour(head, colour);
}

void PlayedNoteLayer::drawNote(Sheet &sheet, int index, bool isDetailed) const
{
    const PlayedNote &note = m_run.performance.notes()[index];
    if (note.isSure && (!isDetailed || note.power == 0))
        return;
    const int grade = m_showsSaved ? ToolBox::PianoTool::powerToPowerGrade(float(note.power)) : note.power / 56 + 1;
    const QString name = QString::fromStdString(numToString(keyNumChange(note.keyCode) / 10));
    sheet.setPlayedNote(index, {.position = positionOf(note),
                                .key = note.keyCode,
                                .like = headOf(note),
                                .type = shapeOf(note),
                                .colour = note.isSure ? RightColour : WrongColour,
                                .caption = note.isSure  ? QString::number(grade)
                                           : isDetailed ? name + "·" + QString::number(grade)
                                                        : name});
}

// Where the playhead waits, wrong keys would pile up on the very note that the pupil is looking for.
double PlayedNoteLayer::positionOf(const PlayedNote &note) const
{
    const double position = m_run.positionAt(m_run.performance.timeOnStaff(note));
    if (note.isSure || m_showsSaved || !m_run.playhead.waitsForKeys())
        return position;
    const int row = m_sheet.rowAt(position);
    const qreal x = m_sheet.xAt(row, position), aside = 1.8 * m_sheet.space();
    return m_sheet.positionAt(row, position > m_sheet.rowStart(row) ? x - aside : x + aside);
}

// A note that was held for its value lies on the printed one, whose beams and flags it leaves clear.
score::NoteType PlayedNoteLayer::shapeOf(const PlayedNote &note) const
{
    if (note.tagetNote >= 0 && (note.isValueRight || note.typeNum == valueOfHold(m_run.chart.notes()[note.tagetNote].length, 60)))
        return std::min(m_run.score->notes[headOf(note)].type, score::NoteType::Quarter);
    const bool hasValue = note.typeNum >= 1 && note.typeNum <= 64;
    return hasValue ? score::NoteType(std::countr_zero(unsigned(note.typeNum))) : score::NoteType::Quarter;
}
