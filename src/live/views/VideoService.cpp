#include "live/views/VideoService.h"

#include "live/rtc/FakeCloud.h"

static rtc::Cloud *replacedCloud = nullptr;

rtc::Cloud &VideoService::get()
{
    static rtc::Cloud *const cloud = new rtc::FakeCloud;
    return replacedCloud ? *replacedCloud : *cloud;
}

VideoService::Replacement::Replacement(rtc::Cloud &cloud) { replacedCloud = &cloud; }
VideoService::Replacement::~Replacement() { replacedCloud = nullptr; }
