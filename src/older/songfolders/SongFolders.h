#pragma once
// Songs kept as plain folders, "Sing/<category>/<title>/", each with "tupian.jpg", "easy.xml" and "other.txt".
// Everything here blocks: it is for tasks.
#include "webapi/Records.h"

namespace SongFolders {

using Music = QK::WebAPI::Client::Music;

/// What a list shows of a folder.
struct Song {
    QString folder, mid, title, composer;
    QString level;  ///< "1" to "4"
    QString poster; ///< its file; empty when there is none
    QK_FIELDS(folder, mid, title, composer, level, poster)
};

struct Download {
    int taken = 0;
    bool isStop = false; ///< the list or a file didn't come
};

/// The categories that have a folder; "Others" is for songs without tags.
const QStringList &categories();
/// What ImageDownload takes for one of them: "_tag|games", or a blank for "Others".
QString searchTextOf(const QString &category);

/// As `Sing_index`: only songs that have no folder yet, or one that lacks a file.
inline constexpr int Missing = -1;
/// Fills folders in `singFolder` for up to 20 songs of a category, from its song `Sing_index` on, with the record as JSON in
/// "other.txt". A title whose folder exists goes to "<title>(1)". Does nothing unless `types` is 1.
Download ImageDownload(const QString &singFolder, const QString &searchText, int types, int Sing_index = 0);
/// Fills one folder, with the record as lines of "key:value" in "other.txt". False when a file didn't come.
bool LoadsIntent(const Music &musicdatas, const QString &FilePath);

enum class Metadata { Lines, Json };
/// The song folders in a category's folder whose "other.txt" has that form.
QList<Song> songsIn(const QString &categoryFolder, Metadata form);

}
