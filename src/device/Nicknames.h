#pragma once
#include "piano/Models.h"

#include <QString>

/// The names that the user has given to pianos, a file for each: the name, and below it the piano's whole MAC address,
/// by which it is found again. The file is called after the IP address that the piano had.
struct Nicknames {
    using QKPiano = QK::Piano::Communication::Models::QKPiano;

    /// Empty: none.
    static QString of(const QKPiano &piano);
    /// Empty takes the name away.
    static void keep(const QKPiano &piano, const QString &name);
};
