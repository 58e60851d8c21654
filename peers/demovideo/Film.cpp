/*
 * Renders a take's strokes through a synthesizer into a temporary file, then pipes the painted
 * frames to ffmpeg, which joins the two into an MP4. The sound has to be complete first, because
 * ffmpeg's standard input is taken up by the frames.
 */
#include "peers/demovideo/Film.h"
#include "SourceDir.h"

#include <QProcess>
#include <QTemporaryFile>

#include <fluidsynth.h>

namespace film {
namespace {

using music::Stroke;

constexpr int FramesPerSecond = 25, SampleRate = 44100;

/// Stereo samples of 16 bits.
QByteArray sound(const Take &take)
{
    std::unique_ptr<fluid_settings_t, decltype(&delete_fluid_settings)> settings(new_fluid_settings(), delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.gain", 1.0);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    // Declared after the settings, so it is deleted before them.
    std::unique_ptr<fluid_synth_t, decltype(&delete_fluid_synth)> synth(new_fluid_synth(settings.get()), delete_fluid_synth);
    if (fluid_synth_sfload(synth.get(), QF_SOURCE_DIR "/assets/sounds/piano.sf3", 1) == FLUID_FAILED)
        throw std::runtime_error("can't read the piano's sound");

    std::vector<Stroke> moves; // a force of 0 lets go
    // Each stroke becomes a press and a release.
    for (const Stroke &stroke : take.strokes)
        moves.insert(moves.end(), {stroke, {stroke.time + stroke.length, stroke.key}});
    // The sound is rendered from one move to the next, so they must be in order of time.
    std::ranges::sort(moves);
    // Its only purpose is to render the sound up to the film's end.
    moves.push_back({take.lengthMs, Pedal});

    std::vector<int16_t> samples;
    for (const Stroke &move : moves) {
        const size_t done = samples.size();
        // Two values for each moment, reckoned from the start so that rounding doesn't add up: 500
        // ms gives 44100.
        samples.resize(2 * (size_t(move.time) * SampleRate / 1000));
        if (samples.size() > done)
            fluid_synth_write_s16(synth.get(), int(samples.size() - done) / 2, &samples[done], 0, 2, &samples[done], 1, 2);
        if (move.key == Pedal)
            fluid_synth_cc(synth.get(), 0, 64, move.force ? 127 : 0);
        else
            fluid_synth_noteon(synth.get(), 0, move.key + 20, int(127 * std::pow(move.force / 500.0, 0.7)));
    }
    // ffmpeg's loudnorm leaves a soft film that begins in silence as it is.
    constexpr int WantedPeak = 12000;
    const auto loudness = [](int16_t sample) { return std::abs(int(sample)); };
    // At least 1, so that silence doesn't divide by zero.
    const int peak = std::max(1, loudness(std::ranges::max(samples, {}, loudness)));
    for (int16_t &sample : samples)
        sample = int16_t(sample * WantedPeak / peak);
    return {reinterpret_cast<const char *>(samples.data()), qsizetype(samples.size() * sizeof(int16_t))};
}

}

void write(const QString &file, const Take &take)
{
    QTemporaryFile samples;
    // Flushed, because ffmpeg reads the file by its name.
    if (!samples.open() || samples.write(sound(take)) < 0 || !samples.flush())
        throw std::runtime_error("can't write the sound");
    const QString options =
        QString("-v error -y -f rawvideo -pix_fmt bgr0 -s %1x%2 -r %3 -i - -f s16le -ar %4 -ac 2 -i SOUND "
                "-c:v libx264 -crf %5 -g %6 -pix_fmt yuv420p -af loudnorm -ar %4 -ac 1 -c:a aac -b:a 32k -movflags +faststart")
            .arg(Width)
            .arg(Height)
            .arg(FramesPerSecond)
            .arg(SampleRate)
            .arg(take.compression)
            .arg(take.keyFrameSeconds * FramesPerSecond);
    QProcess ffmpeg;
    ffmpeg.setProcessChannelMode(QProcess::ForwardedChannels);
    // The name goes in after the split, so a path with spaces stays one argument.
    ffmpeg.start("ffmpeg", options.split(' ').replaceInStrings("SOUND", samples.fileName()) << file);
    if (!ffmpeg.waitForStarted())
        throw std::runtime_error("can't start ffmpeg");
    for (int timeMs = 0; timeMs < take.lengthMs; timeMs += 1000 / FramesPerSecond) {
        const QImage frame = take.frameAt(timeMs);
        ffmpeg.write(reinterpret_cast<const char *>(frame.constBits()), frame.sizeInBytes());
        // Waits until the frame is handed over, so that frames don't pile up in memory.
        while (ffmpeg.waitForBytesWritten(-1)) {
        }
    }
    // Tells ffmpeg that no more frames follow. It would wait for them otherwise.
    ffmpeg.closeWriteChannel();
    if (!ffmpeg.waitForFinished(-1) || ffmpeg.exitCode() != 0)
        throw std::runtime_error("ffmpeg failed");
}

}
