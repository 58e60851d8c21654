#pragma once
#include "account/UserSession.h"

#include <QDir>

/// The path of a file that a stored record names, or nothing when it lies outside the user's folder.
inline QString ownFile(const QString &path)
{
    const QString file = QDir::cleanPath(path), folder = UserSession::LocalAllPaths;
    return !folder.isEmpty() && file.startsWith(QDir::cleanPath(folder) + '/') ? file : QString();
}
