#pragma once
#include <QImage>

namespace capture {

/// The picture of a local video with that number, counted from 1, upright; its last if it has fewer. Null when the file
/// can't be read. Blocks: not for the main thread.
QImage frameOfVideo(const QString &file, int number);

}
