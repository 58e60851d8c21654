/*
 * Steps a date by year, month or day within fixed limits. span() works out which values a column
 * may take beside the other two; step() uses it to choose between stopping and going round, and
 * valueAt() to leave slots empty.
 */
#include "engine/pickers/DateChoice.h"

#include <algorithm>

/// Into 1..cycle.
static int wrapDatePart(int value, int cycle) { return cycle ? ((value - 1) % cycle + cycle) % cycle + 1 : value; }

DateChoice::DateChoice(QDate date, QDate earliest, QDate latest)
    : m_date(std::clamp(date, earliest, latest)), m_earliest(earliest), m_latest(latest)
{}

int DateChoice::value(Column column) const
{
    return column == Year ? m_date.year() : column == Month ? m_date.month() : m_date.day();
}

DateChoice::Span DateChoice::span(Column column) const
{
    if (column == Year)
        return {m_earliest.year(), m_latest.year(), 0, true};
    // An end of the range limits a column only if the columns before it already match that end. If
    // the range ends on 15 May 2024, months stop at 5 in 2024 but go round through 12 in 2023.
    const auto isPresent = [&](QDate end) {
        return end.year() == m_date.year() && (column == Month || end.month() == m_date.month());
    };
    const auto part = [&](QDate end) { return column == Month ? end.month() : end.day(); };
    const int cycle = column == Month ? 12 : m_date.daysInMonth();
    const int first = isPresent(m_earliest) ? part(m_earliest) : 1;
    return {first, isPresent(m_latest) ? part(m_latest) : cycle, cycle, first > 1 || isPresent(m_latest)};
}

void DateChoice::step(Column column, bool up)
{
    const Span range = span(column);
    const int next = value(column) + (up ? 1 : -1);
    int parts[] = {value(Year), value(Month), value(Day)};
    // Going round leaves the year alone: December up gives 13, which wraps to 1.
    parts[column] = range.limited ? std::clamp(next, range.first, range.last) : wrapDatePart(next, range.cycle);

    // The month is brought into the range before the day, whose last one depends on it.
    const auto firstOf = [](QDate date) { return QDate(date.year(), date.month(), 1); };
    const QDate month = std::clamp(QDate(parts[Year], parts[Month], 1), firstOf(m_earliest), firstOf(m_latest));
    // The day wraps by the new month's length: 29 February 2024, one year up, meets 28 days and
    // becomes 1 February 2025. The last clamp applies the exact days of the limits.
    m_date = std::clamp(month.addDays(wrapDatePart(parts[Day], month.daysInMonth()) - 1), m_earliest, m_latest);
}

int DateChoice::valueAt(Column column, int offset) const
{
    const Span range = span(column);
    // Years have a cycle of 0 and are not wrapped. With months 1 to 5 allowed and 5 chosen, offset
    // 1 gives 6 and offset -5 gives 12, both shown as 0.
    const int shown = wrapDatePart(value(column) + offset, range.cycle);
    return shown >= range.first && shown <= range.last ? shown : 0;
}
