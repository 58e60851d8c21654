#include "media/gallery/PictureFile.h"

#include "imaging/PictureReader.h"

#include <QBuffer>
#include <QImageWriter>

#include <stdexcept>

static QSize fittedInto(QSize size, int longestSide)
{
    if (std::max(size.width(), size.height()) <= longestSide)
        return size;
    return size.scaled(longestSide, longestSide, Qt::KeepAspectRatio).expandedTo({1, 1});
}

bool PictureFile::isPicture(const QString &path) { return !PictureReader(path, PictureReader::Own).size().isEmpty(); }

QImage PictureFile::read(const QString &path, int longestSide)
{
    PictureReader reader(path, PictureReader::Own);
    const QSize full = reader.size(), size = longestSide > 0 ? fittedInto(full, longestSide) : full;
    const QImage picture = reader.read(size == full ? QSize() : size);
    if (picture.isNull())
        throw std::runtime_error(reader.errorString().toStdString());
    return picture;
}

QImage PictureFile::shrunk(const QImage &picture, int longestSide)
{
    return scaledPicture(picture, fittedInto(picture.size(), longestSide));
}

QByteArray PictureFile::encoded(const QImage &picture, const char *format)
{
    QBuffer buffer;
    QImageWriter writer(&buffer, format);
    if (!writer.write(picture))
        throw std::runtime_error(writer.errorString().toStdString());
    return buffer.data();
}
