#include "practice/staff/game4Run.h"

#include <QFontMetricsF>
#include <QVariantMap>

game4Run::game4Run(StaffRun &run, Sheet &sheet) : m_run(run), m_sheet(sheet)
{
    connect(this, &game4Run::rowsChanged, this, &game4Run::masksChanged);
    connect(this, &game4Run::rowsChanged, this, &game4Run::labelsChanged);
    connect(&sheet, &Sheet::layoutChanged, this, [this] {
        followPlayhead();
        emit rowsChanged();
    });
    m_subscriptions.push_back(run.performance.tempoMeasured.subscribe([this] { emit labelsChanged(); }));
    m_subscriptions.push_back(run.performance.replaced.subscribe([this] { emit labelsChanged(); }));
}

int game4Run::upperRow() const { return m_row % 2 == 0 ? m_row : nextRow() < 0 ? m_row - 1 : nextRow(); }

int game4Run::lowerRow() const { return m_row % 2 == 1 ? m_row : nextRow(); }

int game4Run::rowAt(qreal y) const
{
    const qreal border = (m_sheet.stavesRect(upperRow()).bottom() + m_sheet.stavesRect(lowerRow()).top()) / 2;
    return lowerRow() < 0 || y < border ? upperRow() : lowerRow();
}

void game4Run::followPlayhead()
{
    const double time = m_run.playhead.time();
    const int row = m_sheet.rowAt(m_run.positionAt(time));
    if (std::exchange(m_row, row) != row)
        emit rowsChanged();
    if (const qreal x = xOf(row, time); std::exchange(m_playheadX, x) != x)
        emit moved();
}

bool game4Run::changeLine(bool isup)
{
    const int row = isup ? std::max(0, m_row - 1) : nextRow();
    if (row < 0)
        return false;
    m_run.playhead.moveTo(m_run.timeAt(m_sheet.rowStart(row)));
    followPlayhead();
    return true;
}

void game4Run::snapTo(int row, qreal x)
{
    const Chart &chart = m_run.chart;
    const int end = chart.entryFrom(m_run.timeAt(m_sheet.rowEnd(row)));
    double nearest = m_run.timeAt(m_sheet.rowStart(row)), distance = HUGE_VAL;
    for (int entry = chart.entryFrom(nearest); entry < end; ++entry)
        if (const double away = std::abs(xOf(row, chart.timeOf(entry)) - x); away < distance) {
            distance = away;
            nearest = chart.timeOf(entry);
        }
    if (distance < HUGE_VAL || row != m_row)
        m_run.playhead.moveTo(nearest);
    followPlayhead();
}

qreal game4Run::GetStaveFaistNotePostion(int measure) const
{
    const double position = m_run.score->measures.at(measure).timeLineDuration;
    return m_sheet.xAt(m_sheet.rowAt(position), position);
}

QVariantList game4Run::loopMasks() const
{
    QVariantList masks;
    const std::optional<timePointeMove::Range> &loop = m_run.playhead.loop();
    if (!loop)
        return masks;
    const double start = m_run.positionAt(m_run.chart.timeOf(loop->first));
    const double end = m_run.positionAt(m_run.chart.timeOf(loop->last + 1));
    const qreal beforeHead = 1.3 * m_sheet.space();
    for (int row : {upperRow(), lowerRow()}) {
        if (row < 0 || end <= m_sheet.rowStart(row) || start >= m_sheet.rowEnd(row))
            continue;
        QRectF rect = m_sheet.stavesRect(row);
        rect.setLeft(m_sheet.xAt(row, start) - beforeHead);
        if (end < m_sheet.rowEnd(row))
            rect.setRight(m_sheet.xAt(row, end) - beforeHead);
        masks += rect;
    }
    return masks;
}

QVariantList game4Run::tempoLabels() const
{
    QFont font;
    font.setPixelSize(m_labelPixels);
    QVariantList labels;
    for (auto [measure, bpm] : m_run.performance.measuredBpm()) {
        const int row = m_sheet.rowAt(m_run.score->measures[measure].timeLineDuration);
        if (row != upperRow() && row != lowerRow())
            continue;
        const QString text = bpm > 0 ? "速度 " + QString::number(bpm) : "本小节没有弹对音符";
        const QSizeF size(std::ceil(QFontMetricsF(font).horizontalAdvance(text)) + 1, m_labelPixels);
        labels += QVariantMap{{"rect", m_sheet.placeForText(row, measure, size)}, {"text", text}};
    }
    return labels;
}
