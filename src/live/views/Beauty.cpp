#include "live/views/Beauty.h"

#include "engine/Statics.h"
#include "live/views/VideoService.h"

#include <cmath>

namespace {
struct BeautyChoice {
    double smoothing = 0, whitening = 0;
    rtc::BeautyStyle style = rtc::BeautyStyle::Natural;
};
UserStatic<BeautyChoice> beautyChoice;

bool isSliderValue(double value) { return value >= 0 && value <= 100; }
}

double Beauty::smoothing() const { return beautyChoice->smoothing; }
double Beauty::whitening() const { return beautyChoice->whitening; }
bool Beauty::isNatural() const { return beautyChoice->style == rtc::BeautyStyle::Natural; }

void Beauty::ValueBeautyChangeCheck(double value)
{
    if (isSliderValue(value))
        beautyChoice->smoothing = value;
    apply();
}

void Beauty::ValueWhiteningChangeCheck(double value)
{
    if (isSliderValue(value))
        beautyChoice->whitening = value;
    apply();
}

void Beauty::OnSmooth()
{
    beautyChoice->style = rtc::BeautyStyle::Smooth;
    apply();
}

void Beauty::OnNatural()
{
    beautyChoice->style = rtc::BeautyStyle::Natural;
    apply();
}

int Beauty::LevelSelect(double value)
{
    if (isSliderValue(value))
        m_level = std::max(0, int(std::ceil(value / 10)) - 1);
    return m_level;
}

void Beauty::apply()
{
    VideoService::get().setBeautyStyle({beautyChoice->style, LevelSelect(smoothing()), LevelSelect(whitening())});
    emit changed();
}
