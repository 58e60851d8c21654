#pragma once
#include "live/rtc/Media.h"
#include "media/av/Ffmpeg.h"

namespace rtc {

std::unique_ptr<PictureEncoder> createH264Encoder();

class PictureDecoder {
public:
    PictureDecoder();
    struct Decoded {
        QImage picture; ///< null for a broken frame
        QByteArrayList messages;
        bool isKey = false; ///< needs no earlier frame
    };
    Decoded decode(std::span<const uint8_t> frame);

private:
    av::Owned<AVCodecContext> m_codec;
    av::Owned<SwsContext> m_toRgb;
};

}
