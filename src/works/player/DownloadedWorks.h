#pragma once
#include "base/Event.h"
#include "works/square/SquareItems.h"

/// The records of the works that the user has downloaded, one store each, named by the work's VideoId and, if
/// another work has that name, its Id. Their VideoUrl is a file of the download cache; no other record may name a local
/// video.
class DownloadedWorks {
public:
    /// The user's folder of records. Main thread.
    static QString folder();
    /// A download has ended. Main thread.
    static inline base::Event<const SquareItems &> added;

    // These block, and are for tasks.
    /// The newest first. Records whose video is gone, as after the cache was cleared, are left out.
    static QList<SquareItems> readAll(const QString &folder);
    static std::optional<SquareItems> find(const QString &folder, qint64 workId);
    /// Fetches the video and the play data, if the work has any, of a row with its work's full record, and writes a copy of
    /// the row that names the local video. Nothing when either can't be had.
    static std::optional<SquareItems> download(const QString &folder, SquareItems row);
};
