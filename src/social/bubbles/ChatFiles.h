#pragma once
#include <QImage>

/// The files of chat messages. Whatever address a message holds was written by its sender, and passes through here.
namespace ChatFiles {

/// The address to fetch, for Picture and VideoPlayer too. Empty unless it names a plain file of our web server: never
/// another host, a file of this device, or a call of the web API, which would be made with this user's token.
QString address(const QString &url);

/// The path of the file's copy in the user's cache, downloaded unless it is there already. Empty when it can't be
/// had. Blocks: for a task.
QString fetch(const QString &url);
/// Deletes a copy that has turned out to be useless, so that the next fetch asks the server again.
void forget(const QString &url);

/// A picture file of this device; null when there is none. Blocks.
inline QImage localImage(const QString &path) { return QImage(path); }

/// A path in that folder that nothing has had before: "FOLDER/2024_03_05_14_07_09_042_1a2b3c4d" + `ending`.
QString newPath(const QString &folder, const QString &ending);

}
