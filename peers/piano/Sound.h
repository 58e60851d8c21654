#pragma once
#include <cstdint>
#include <filesystem>
#include <fluidsynth.h>
#include <memory>

namespace peers {

/// Makes a piano's keys sound on this computer. Without a sound device or soundfont it says so once and
/// stays silent. Callable from every thread.
class Sound {
public:
    explicit Sound(const std::filesystem::path &soundfont);
    /// Key 1 to 88, or 89 for the pedal; force 0 lets go.
    void move(uint8_t key, uint16_t force);

private:
    template <class T, void (*end)(T *)> struct End {
        void operator()(T *it) const { end(it); }
    };
    std::unique_ptr<fluid_settings_t, End<fluid_settings_t, delete_fluid_settings>> settings;
    std::unique_ptr<fluid_synth_t, End<fluid_synth_t, delete_fluid_synth>> synth;
    std::unique_ptr<fluid_audio_driver_t, End<fluid_audio_driver_t, delete_fluid_audio_driver>> driver;
};

}
