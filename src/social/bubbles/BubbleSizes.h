#pragma once
#include <QSize>

/// How large a picture or a video's first frame is shown in a bubble, in design units. Sizes are what the sender states.
namespace BubbleSizes {

constexpr int Side = 330;

/// A small one as it is, else with its longer side at Side.
inline QSize ofPicture(QSize source)
{
    const qint64 w = source.width(), h = source.height();
    if (source.isEmpty())
        return {Side, Side};
    if (w < Side && h < Side)
        return source;
    return h < w ? QSize(Side, int(h * Side / w)) : QSize(int(w * Side / h), Side);
}

/// A small one as it is, else with its shorter side at Side.
inline QSize ofVideo(QSize source)
{
    const int w = source.width(), h = source.height();
    if (source.isEmpty())
        return {Side, Side};
    if (w < Side && h < Side)
        return source;
    return w < h ? QSize(Side, h / std::max(1, w / Side)) : QSize(w / std::max(1, h / Side), Side);
}

}
