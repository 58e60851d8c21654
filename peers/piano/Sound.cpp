#include "peers/piano/Sound.h"

#include "base/Debugger.h"

#include <algorithm>
#include <cmath>

namespace peers {

Sound::Sound(const std::filesystem::path &soundfont)
{
    for (int level = 0; level < LAST_LOG_LEVEL; ++level)
        fluid_set_log_function(level, nullptr, nullptr); // it would tell of every device that isn't there
    settings.reset(new_fluid_settings());
    fluid_settings_setnum(settings.get(), "synth.gain", 1.0);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    synth.reset(new_fluid_synth(settings.get()));
    if (fluid_synth_sfload(synth.get(), soundfont.c_str(), 1) == FLUID_FAILED) {
        Debugger::LogWarning("没有声音：读不到音色文件 " + soundfont.string());
        synth.reset();
        return;
    }
    for (auto *name : {"pulseaudio", "pipewire", "alsa"}) {
        if (name == std::string_view("alsa") && !std::filesystem::exists("/dev/snd"))
            continue; // ALSA itself complains at length
        if (fluid_settings_setstr(settings.get(), "audio.driver", name) == FLUID_OK)
            driver.reset(new_fluid_audio_driver(settings.get(), synth.get()));
        if (driver)
            return;
    }
    Debugger::LogWarning("没有声音：找不到音频设备");
    synth.reset();
}

void Sound::move(uint8_t key, uint16_t force)
{
    constexpr int Channel = 0, SustainPedal = 64, LowestA = 21;
    if (!synth)
        return;
    if (key == 89)
        fluid_synth_cc(synth.get(), Channel, SustainPedal, force ? 127 : 0);
    else if (force == 0)
        fluid_synth_noteoff(synth.get(), Channel, key + LowestA - 1);
    else // forces go to 500, and those of soft music lie below 100
        fluid_synth_noteon(synth.get(), Channel, key + LowestA - 1,
                           std::clamp(int(std::lround(127 * std::pow(force / 500.0, 0.7))), 1, 127));
}

}
