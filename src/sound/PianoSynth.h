#pragma once
#include <filesystem>
#include <memory>
#include <span>

namespace sound {

/// A piano's sound and a metronome's click, made on this device. Without a sound device or soundfont it says so once
/// and stays silent. Making one reads the soundfont, which takes a while; afterwards it is callable from every thread.
class PianoSynth {
public:
    static constexpr int SampleRate = 44100;
    enum class Output {
        Device,
        Caller, ///< nothing is heard: the samples are fetched with render()
    };

    explicit PianoSynth(const std::filesystem::path &soundfont, Output output = Output::Device);
    ~PianoSynth();

    /// Key 1 to 88, or 89 for the pedal; force 0 lets go, 500 is the loudest.
    void move(int key, int force);
    /// Lets go of every key and of the pedal.
    void releaseAll();
    /// One at a time: a click that still waits gives way to the next.
    void click(bool accented, double inSeconds = 0);

    /// The next samples of both channels, which are of one length.
    void render(std::span<float> left, std::span<float> right);

private:
    struct Parts;
    bool openDevice();
    /// False while the device is lost. It is then opened anew, so that what is struck a moment later is heard.
    bool isHeard();
    std::shared_ptr<Parts> m_parts; // a device that has stalled keeps them
};

}
