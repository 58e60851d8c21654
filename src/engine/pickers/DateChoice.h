#pragma once
#include <QDate>

/// A date that is stepped column by column and never leaves its range.
class DateChoice {
public:
    enum Column { Year, Month, Day };

    DateChoice(QDate date, QDate earliest, QDate latest);

    QDate date() const { return m_date; }
    /// One up or down. Months and days go round, but not in the year or month in which the range ends. A day that the
    /// new month lacks is counted on into it: 31 January becomes 3 February.
    void step(Column column, bool up);
    /// What stands so many slots after the chosen value; 0 where that is outside the range.
    int valueAt(Column column, int offset) const;

private:
    struct Span {
        int first, last; // what may be chosen
        int cycle;       // after so many the values repeat; 0 for years
        bool limited;
    };
    Span span(Column column) const;
    int value(Column column) const;

    QDate m_date, m_earliest, m_latest;
};
