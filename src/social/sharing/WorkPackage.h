#pragma once
#include "works/square/SquareItems.h"

/// A draft as it travels in a chat: a zip of one folder, named by the work's id, with "ID.txt" (the record with its
/// author), "miaoshu.txt" and, if there is a video, "ID.mp4". Both functions wait for the disk, and throw when they fail.
namespace WorkPackage {

inline constexpr qint64 MaxBytes = qint64(200) << 20; ///< the web server takes no larger file of a chat

/// Gives the path of the zip, in the user folder's "PricticeData".
QString make(const QString &userFolder, const QK::WebAPI::Client::User &author, const QK::WebAPI::Client::CreativeCenter &draft);

/// The record of a received package, which is unpacked as `folder` unless that has been done. `zipFile` is asked only then.
/// The record names no file but the video in that folder. A package that fails leaves nothing behind.
SquareItems unpack(const QString &folder, const QString &workId, const std::function<QString()> &zipFile);

}
