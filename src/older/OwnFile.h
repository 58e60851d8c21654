#pragma once
#include "account/SeverLoad.h"

#include <QDir>

/// The path of a file that a stored record names, or nothing when it lies outside the user's folder.
inline QString ownFile(const QString &path)
{
    const QString file = QDir::cleanPath(path), folder = SeverLoad::LocalAllPaths;
    return !folder.isEmpty() && file.startsWith(QDir::cleanPath(folder) + '/') ? file : QString();
}
