#pragma once
#include "media/capture/Samples.h"

#include <QByteArray>

#include <mutex>

/// The sound of one voice message, in one channel. Any thread.
class VoiceTake {
public:
    static constexpr int MostSeconds = 60;

    /// What comes after MostSeconds is dropped.
    void add(const capture::Sound &sound);
    bool isEmpty() const;
    /// How loud the latest sound was, from 0 to 1 as the ear hears it.
    double level() const;
    /// A WAV file (16-bit PCM) of whole seconds: all that was heard, and silence up to the end of the last second begun.
    QByteArray wave(double heldSeconds) const;
    /// The samples from one position up to another, round the end if that lies before it, as 16-bit little-endian.
    QByteArray AudioClipToByte(size_t from, size_t to) const;
    QByteArray GetClipData() const { return AudioClipToByte(0, SIZE_MAX); }

private:
    mutable std::mutex m_lock;
    std::vector<qint16> m_samples;
    int m_peak = 0;
};
