#pragma once
#include "engine/SceneScript.h"
#include "engine/pickers/DateChoice.h"

#include <QStringList>

/// The script of DateWheel. It starts at today; the choice stays in the statics after the wheel has gone.
class Calendar : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Range range READ range WRITE setRange NOTIFY rangeChanged)
    Q_PROPERTY(int year READ year NOTIFY dateChanged)
    Q_PROPERTY(int month READ month NOTIFY dateChanged)
    Q_PROPERTY(int day READ day NOTIFY dateChanged)
    Q_PROPERTY(QStringList yearList READ yearList NOTIFY dateChanged)
    Q_PROPERTY(QStringList monthList READ monthList NOTIFY dateChanged)
    Q_PROPERTY(QStringList dayList READ dayList NOTIFY dateChanged)
public:
    enum Range {
        UpToToday, ///< from 1900: a birthday
        FromToday, ///< a deadline
    };
    Q_ENUM(Range)
    enum Column { Year = DateChoice::Year, Month = DateChoice::Month, Day = DateChoice::Day };
    Q_ENUM(Column)

    static inline int yearValue = 2022, monthValue = 1, dayValue = 1;
    static int GetMaxDays3(int year, int moth) { return QDate(year, moth, 1).daysInMonth(); }

    Range range() const { return m_range; }
    void setRange(Range range);
    int year() const { return m_choice.date().year(); }
    int month() const { return m_choice.date().month(); }
    int day() const { return m_choice.date().day(); }
    /// The texts of a column's eleven slots; the chosen one is in the middle.
    QStringList yearList() const { return texts(DateChoice::Year); }
    QStringList monthList() const { return texts(DateChoice::Month); }
    QStringList dayList() const { return texts(DateChoice::Day); }

    /// Back to today.
    Q_INVOKABLE void InitUI();
    /// To this date, or to the nearest one of the range.
    Q_INVOKABLE void show(int year, int month, int day);
    Q_INVOKABLE void step(Calendar::Column column, int steps);

    void Awake() override { InitUI(); }

signals:
    void rangeChanged();
    void dateChanged();

private:
    static DateChoice choiceAt(QDate date, Range range);
    QStringList texts(DateChoice::Column column) const;
    void UpdateTime();

    Range m_range = UpToToday;
    DateChoice m_choice = choiceAt(QDate::currentDate(), m_range);
};
