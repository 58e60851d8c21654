#pragma once
// How many bits a second a sender's pictures may take. Without GStreamer, so that it can be tried with the reports of real lines.
#include "live/rtc/Media.h"

#include <climits>
#include <utility>

namespace rtc {

/// On a narrow line the sound would wait behind the pictures or get lost with them, so these yield.
class PictureRate {
public:
    /// What Janus tells once a second about the packets of the pictures.
    struct Report {
        int roundTripMs = 0, jitterMs = 0, lostPercent = 0;
        int cameMs = 0; ///< when it came, by a steady clock, without whole seconds
    };

    void take(Report report)
    {
        if (report.roundTripMs < m_quickestMs) {
            m_quickestMs = report.roundTripMs;
            m_onTimeMs = report.cameMs;
        }
        // The way itself may become longer for good, so the quickest counts as 10 ms longer after each report.
        m_quickestMs += 10;
        // Reports leave exactly a second apart. What one comes later (or up to 100 ms sooner) is the way back's, where fewer bits
        // don't help.
        report.roundTripMs -= (report.cameMs - m_onTimeMs + 1100) % 1000 - 100;
        const Report before = std::exchange(m_last, report);
        // A narrow line pulls a frame's packets apart. Where they arrive together, fewer bits wouldn't help.
        const bool isNarrow = report.jitterMs > 5;
        // A single bad report is chance.
        const bool isQueueing = isNarrow && std::min(before.roundTripMs, report.roundTripMs) > m_quickestMs + 100;
        const bool isLosing = isNarrow && std::min(before.lostPercent, report.lostPercent) > 10;
        if (isLosing || (isQueueing && report.roundTripMs >= before.roundTripMs)) {
            m_bits = std::max(m_bits / 2, LeastPictureBits);
            m_last = {}; // the next report still tells of the time before
        } else if (!isQueueing) {
            // The last tenth takes two minutes, since with all bits the frames get larger too, and the line may be full again.
            m_bits = std::min(m_bits + m_bits / (m_bits < MostPictureBits * 9 / 10 ? 50 : 1000), MostPictureBits);
        }
    }

    int bits() const { return m_bits; }

private:
    Report m_last;
    int m_bits = MostPictureBits, m_quickestMs = INT_MAX, m_onTimeMs = 0;
};

}
