#include "media/gallery/PictureFile.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <QImageWriter>

#include <stdexcept>

static QSize fittedInto(QSize size, int longestSide)
{
    if (std::max(size.width(), size.height()) <= longestSide)
        return size;
    return size.scaled(longestSide, longestSide, Qt::KeepAspectRatio).expandedTo({1, 1});
}

bool PictureFile::isPicture(const QString &path)
{
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    return QFileInfo(path).isFile() && reader.canRead() && !reader.size().isEmpty();
}

QImage PictureFile::read(const QString &path, int longestSide)
{
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    // A JPEG is scaled while it is decoded, so a large photo never lies in memory whole.
    if (const QSize full = reader.size(); longestSide > 0 && fittedInto(full, longestSide) != full)
        reader.setScaledSize(fittedInto(full, longestSide));
    QImage picture = reader.read();
    if (picture.isNull())
        throw std::runtime_error(reader.errorString().toStdString());
    return picture;
}

QImage PictureFile::shrunk(const QImage &picture, int longestSide)
{
    const QSize size = fittedInto(picture.size(), longestSide);
    return size == picture.size() ? picture : picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QByteArray PictureFile::encoded(const QImage &picture, const char *format)
{
    QBuffer buffer;
    QImageWriter writer(&buffer, format);
    if (!writer.write(picture))
        throw std::runtime_error(writer.errorString().toStdString());
    return buffer.data();
}
