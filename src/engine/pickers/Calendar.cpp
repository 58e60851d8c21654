#include "engine/pickers/Calendar.h"

DateChoice Calendar::today(Range range)
{
    const QDate now = QDate::currentDate();
    return range == UpToToday ? DateChoice(now, {1900, 1, 1}, now) : DateChoice(now, now, {now.year() + 100, 12, 31});
}

void Calendar::setRange(Range range)
{
    if (std::exchange(m_range, range) == range)
        return;
    emit rangeChanged();
    InitUI();
}

void Calendar::InitUI()
{
    m_choice = today(m_range);
    UpdateTime();
}

void Calendar::step(Column column, int steps)
{
    for (int i = 0; i < std::abs(steps); ++i)
        m_choice.step(DateChoice::Column(column), steps > 0);
    UpdateTime();
}

void Calendar::UpdateTime()
{
    m_choice.date().getDate(&yearValue, &monthValue, &dayValue);
    emit dateChanged();
}

QStringList Calendar::texts(DateChoice::Column column) const
{
    QStringList result;
    for (int offset = -5; offset <= 5; ++offset) {
        const int value = m_choice.valueAt(column, offset);
        result += value ? QString::number(value) : QString();
    }
    return result;
}
