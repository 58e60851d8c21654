#include "social/voice/VoiceTake.h"

#include <QDataStream>
#include <QIODevice>
#include <QtEndian>

#include <cmath>

void VoiceTake::add(const capture::Sound &sound)
{
    static_assert(capture::Channels == 2);
    constexpr size_t MostSamples = size_t(MostSeconds) * capture::SampleRateHz;
    std::lock_guard guard(m_lock);
    m_peak = 0;
    for (size_t left = 0; left + 1 < sound.samples.size() && m_samples.size() < MostSamples; left += 2) {
        m_samples.push_back(qint16((sound.samples[left] + sound.samples[left + 1]) / 2));
        m_peak = std::max(m_peak, std::abs(m_samples.back()));
    }
}

bool VoiceTake::isEmpty() const
{
    std::lock_guard guard(m_lock);
    return m_samples.empty();
}

double VoiceTake::level() const
{
    constexpr double RangeDecibels = 45;
    std::lock_guard guard(m_lock);
    return std::clamp(1 + 20 * std::log10(std::max(m_peak, 1) / 32768.0) / RangeDecibels, 0.0, 1.0);
}

QByteArray VoiceTake::wave(double heldSeconds) const
{
    constexpr quint32 SampleBytes = 2, BytesPerSecond = capture::SampleRateHz * SampleBytes, FormatBytes = 16, HeaderBytes = 44;
    constexpr quint16 Pcm = 1, Mono = 1;
    std::lock_guard guard(m_lock);
    const double seconds = std::max(std::min<double>(heldSeconds, MostSeconds), double(m_samples.size()) / capture::SampleRateHz);
    const quint32 soundBytes = quint32(std::ceil(seconds)) * BytesPerSecond;

    QByteArray file;
    QDataStream header(&file, QIODevice::WriteOnly);
    header.setByteOrder(QDataStream::LittleEndian);
    header.writeRawData("RIFF", 4);
    header << HeaderBytes - 8 + soundBytes;
    header.writeRawData("WAVEfmt ", 8);
    header << FormatBytes << Pcm << Mono << quint32(capture::SampleRateHz) << BytesPerSecond << quint16(SampleBytes)
           << quint16(8 * SampleBytes);
    header.writeRawData("data", 4);
    header << soundBytes;

    file.append(soundBytes, '\0');
    if (!m_samples.empty())
        qToLittleEndian<qint16>(m_samples.data(), qsizetype(m_samples.size()), file.data() + HeaderBytes);
    return file;
}

QByteArray VoiceTake::AudioClipToByte(size_t from, size_t to) const
{
    std::lock_guard guard(m_lock);
    const auto bytesOf = [&](size_t first, size_t end) {
        end = std::min(end, m_samples.size());
        first = std::min(first, end);
        QByteArray bytes((end - first) * sizeof(qint16), '\0');
        qToLittleEndian<qint16>(m_samples.data() + first, qsizetype(end - first), bytes.data());
        return bytes;
    };
    return from <= to ? bytesOf(from, to) : bytesOf(from, SIZE_MAX) + bytesOf(0, to);
}
