#include "People.h"

#include <QJsonArray>
#include <QJsonDocument>

namespace server {

// The app reads it by its commas, and takes "null" for an empty place.
void keepOwnAlbum(QString &album)
{
    static const QRegularExpression marks(QStringLiteral(R"([\[\]"])"));
    QStringList paths = QString(album).remove(marks).split(u',', Qt::SkipEmptyParts);
    if (paths.removeIf([](const QString &path) { return !im::isServerPath(path); }))
        album = QString::fromUtf8(QJsonDocument(QJsonArray::fromStringList(paths)).toJson(QJsonDocument::Compact));
}

}
