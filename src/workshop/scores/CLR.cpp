#include "workshop/scores/CLR.h"

#include "base/Debugger.h"
#include "device/lights/LightColors.h"
#include "engine/FrameClock.h"
#include "engine/Pages.h"
#include "workshop/scores/xmlRead.h"

static const PageEntry lightStripPage{"CLR", "Workshop/LightStripPage"};

void CLR::Awake()
{
    logKeyColours();
    FrameClock::get().setTimeScale(1);
    musicxml = xmlRead::Read(MusicXML::builtInScore()).value_or(MusicXML{});
}

void CLR::Change()
{
    starttime = FrameClock::get().now();
    started = true;
}

void CLR::FixedUpdate()
{
    if (!started)
        return;
    const double t = FrameClock::get().now() - starttime;
    bool changed = std::erase_if(lightdict, [&](const auto &lit) {
        if (t < lit.second + 1)
            return false;
        ChangeColor(lit.first, defcolor);
        return true;
    });
    // An onset of 0 marks the end of the run.
    for (const auto &onsets = musicxml.LT; currentbpm < onsets.size() && onsets[currentbpm] != 0 && t >= onsets[currentbpm];) {
        lightdict[musicxml.LB[currentbpm++]] = t;
        changed = true;
    }
    if (!changed)
        return;
    for (const auto &[light, since] : lightdict)
        if (light % 3 != 0) // white keys stay dark
            ChangeColor(light, t > since + 0.5 ? CB50 : CB);
    emit lightsChanged();
}

void CLR::ChangeColor(int id, const Color &color)
{
    for (int light = id + neon; light < id + neon + repeat; ++light)
        if (light >= 0 && light < LightCount)
            std::ranges::copy(color, ledarr.begin() + HeadBytes + 3 * light);
}

void CLR::logKeyColours()
{
    const QStringList files{LightColors::fileOf(LightColors::White), LightColors::fileOf(LightColors::Black)};
    const auto log = [files] {
        for (const QString &file : files)
            if (const auto colour = LightColors::read(file))
                for (const int channel : {colour->red(), colour->green(), colour->blue()})
                    Debugger::Log(std::to_string(channel));
    };
    runTask("key colours", 10, log, [](auto) {});
}
