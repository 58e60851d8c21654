#pragma once
#include <QByteArray>

#include <algorithm>
#include <array>

/// Keeps the first key records of a cable link: two characters, then key (2), event (2) and time in ms (6), with
/// hexadecimal numbers. Nothing feeds it.
struct Port4Manager {
    struct Record {
        int keyCode = 0; ///< 0: a free slot
        QByteArray type;
        int time = 0;
    };
    std::array<Record, 20> records;

    void dealData(QByteArrayView data)
    {
        const auto slot = std::ranges::find(records, 0, &Record::keyCode);
        bool hasKey = false, hasTime = false;
        if (slot == records.end() || data.size() < 12)
            return;
        const Record record{data.sliced(2, 2).toInt(&hasKey, 16), data.sliced(4, 2).toByteArray(),
                            data.sliced(6, 6).toInt(&hasTime, 16)};
        if (hasKey && hasTime && record.keyCode >= 1 && record.keyCode <= 89)
            *slot = record;
    }
};
