#pragma once
#include <QString>

namespace film {

/// Writes the video and the cover of each of music::performances. Throws std::runtime_error when it can't.
void filmWorks(const QString &folder);

}
