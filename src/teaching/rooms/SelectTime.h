#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The rows of a looping hour or minute wheel: "01", "02" ... "00", and again from the start.
class SelectTime : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
public:
    /// `period` is 24 or 60.
    Q_INVOKABLE static int valueAt(int row, int period) { return ((row + 1) % period + period) % period; }
    Q_INVOKABLE static QString textAt(int row, int period)
    {
        return QString::number(valueAt(row, period)).rightJustified(2, u'0');
    }
    /// So many rows that nobody turns a wheel to its end.
    Q_INVOKABLE static int rowCount(int period) { return Rounds * period; }
    /// The row of this value in the wheel's middle round.
    Q_INVOKABLE static int rowOf(int value, int period) { return Rounds / 2 * period + value - 1; }

private:
    static constexpr int Rounds = 200;
};
