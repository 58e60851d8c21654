#pragma once
#include "piano/Models.h"

#include <QString>

#include <optional>

/// Where the server keeps the calibration of a piano.
class CalibrationSlot {
public:
    struct Content {
        QString text;          ///< empty: none
        bool isShared = false; ///< it may be another piano's
    };

    explicit CalibrationSlot(const QK::Piano::Communication::Models::QKPiano &piano);
    /// That of the piano that is connected over the network.
    static std::optional<CalibrationSlot> ofConnected();

    const QString &key() const { return m_key; }
    /// Nothing when the server doesn't answer. Blocks.
    std::optional<Content> read() const;

private:
    QString m_key;
    QString m_sharedKey; // the MAC text, which is the same for pianos of one batch: never written to
};
