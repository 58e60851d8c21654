#pragma once
// A warning of Qt or QML, or a Debugger::LogError, fails the test in which it comes.
#include <QString>

#include <ostream>

/// Until the present test ends, messages in which this regular expression is found are expected.
void expectLog(const QString &pattern);

/// Failures show a QString as its text.
inline void PrintTo(const QString &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }
