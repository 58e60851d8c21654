#include "media/capture/VideoFrames.h"

#include "base/Debugger.h"
#include "media/av/Av.h"

QImage capture::frameOfVideo(const QString &file, int number)
try {
    const auto video = av::Library::get().openPictures(file);
    int seen = 0;
    while (seen < number && video->next() == av::Decoder::Frame)
        ++seen;
    return seen ? video->picture() : QImage();
} catch (const std::exception &error) {
    Debugger::LogWarning(error.what());
    return {};
}
