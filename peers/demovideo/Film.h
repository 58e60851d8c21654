#pragma once
// Makes an MP4 file of painted frames and piano sound. Needs the program ffmpeg.
#include "peers/music/Piece.h"

#include <QImage>

#include <functional>

namespace film {

constexpr int Width = 960, Height = 540;
constexpr int Pedal = 89; ///< as the key of a stroke

inline bool isBlack(int key) { return QByteArray("wbwwbwbwwbwb")[(key - 1) % 12] == 'b'; }

struct Take {
    std::vector<music::Stroke> strokes; ///< all of them end within the length
    int lengthMs = 0;
    std::function<QImage(int timeMs)> frameAt; ///< Width x Height, Format_RGB32
    int compression = 35;                      ///< x264's rate factor: lower is sharper and larger
    int keyFrameSeconds = 10;                  ///< fewer make seeking quicker and the file larger
};

/// Throws std::runtime_error when it can't.
void write(const QString &file, const Take &take);

}
