#include "live/rtc/Media.h"

#include <QCoreApplication>
#include <QLibrary>

rtc::Media &rtc::Media::get()
{
    static Media *const loaded = [] {
        QLibrary module(QCoreApplication::applicationDirPath() + "/qinfang-rtc");
        const auto entry = reinterpret_cast<Media *(*)()>(module.resolve("rtcMedia"));
        if (!entry)
            throw std::runtime_error(module.errorString().toStdString());
        return entry();
    }();
    return *loaded;
}
