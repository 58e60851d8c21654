#include "live/rtc/Media.h"

#include <QCoreApplication>
#include <QLibrary>

#include <malloc.h>

// Each connection starts a dozen threads, and glibc spreads them over up to eight heaps a core, each of which keeps the most
// that it ever held: the app would grow with every co-host. The limit only counts before there are threads.
#ifdef M_ARENA_MAX
[[maybe_unused]] static const int fewHeaps = mallopt(M_ARENA_MAX, 8);
#endif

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
