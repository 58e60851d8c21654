#pragma once
#include "base/Debugger.h"

#include <QTextStream>

#include <charconv>
#include <optional>

/// The number in a field of fixed width; none when the line is too short or holds anything but digits there.
inline std::optional<int> fieldOf(QByteArrayView line, int at, int width, int base = 10)
{
    if (line.size() < at + width)
        return {};
    const char *begin = line.data() + at, *end = begin + width;
    unsigned value = 0;
    const auto read = std::from_chars(begin, end, value, base);
    return read.ec == std::errc() && read.ptr == end ? std::optional(int(value)) : std::nullopt;
}

/// One log line of texts and numbers.
template <class... Parts> void logLine(const Parts &...parts)
{
    QString line;
    QTextStream stream(&line);
    stream.setRealNumberPrecision(9);
    (stream << ... << parts);
    stream.flush();
    Debugger::needLog(line.toStdString());
}
