/*
 * Keeps a DateChoice for the wheel and publishes it. Whatever changes the choice ends in
 * UpdateTime(), which copies it to the statics and then emits dateChanged(), so listeners find
 * both up to date.
 */
#include "engine/pickers/Calendar.h"

DateChoice Calendar::choiceAt(QDate date, Range range)
{
    const QDate now = QDate::currentDate();
    const QDate earliest = range == UpToToday ? QDate(1900, 1, 1) : now;
    const QDate latest = range == UpToToday ? now : QDate(now.year() + 100, 12, 31);
    return {std::clamp(date, earliest, latest), earliest, latest};
}

void Calendar::setRange(Range range)
{
    if (std::exchange(m_range, range) == range)
        return;
    emit rangeChanged();
    // The old choice may lie outside the new range, so it starts again from today, which both
    // ranges contain.
    InitUI();
}

void Calendar::InitUI()
{
    m_choice = choiceAt(QDate::currentDate(), m_range);
    UpdateTime();
}

void Calendar::show(int year, int month, int day)
{
    m_choice = choiceAt({year, month, day}, m_range);
    UpdateTime();
}

void Calendar::step(Column column, int steps)
{
    // One at a time, as the limits and the length of the month can change with each step.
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
    // Slot 5 holds the chosen value. A 0 from valueAt() marks a place outside the range and
    // becomes an empty text.
    for (int offset = -5; offset <= 5; ++offset) {
        const int value = m_choice.valueAt(column, offset);
        result += value ? QString::number(value) : QString();
    }
    return result;
}
