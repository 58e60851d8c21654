#pragma once
// Small JPEGs of the pictures that people send. Each is served beside its picture, and made when it is first asked for.
#include <QString>

#include <filesystem>

namespace server {

class Api;

/// The path of the small picture; a path that is no person's file stays as it is.
QString smallFace(const QString &path);
QString smallCover(const QString &path);

/// Makes the file at this path, if it is such a small picture.
void makeSmallPicture(Api &api, const QStringList &path);
/// Removes those of this file.
void removeSmallPictures(const std::filesystem::path &file);

}
