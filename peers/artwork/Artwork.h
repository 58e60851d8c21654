#pragma once
#include <QString>

/// Each writes its files into the folder, and throws std::runtime_error when it can't.
namespace artwork {

void makeCovers(const QString &folder);
void makeDrawings(const QString &folder);
void makeClips(const QString &folder);

}
