#include "media/gallery/PictureFile.h"

#include <QBuffer>
#include <QFileInfo>
#include <QImageReader>
#include <QImageWriter>

#include <stdexcept>

static constexpr qint64 MostPixels = 256'000'000;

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
    const QSize full = reader.size();
    if (longestSide > 0 && fittedInto(full, longestSide) != full)
        reader.setScaledSize(fittedInto(full, longestSide));
    // Qt refuses to allocate over 32 megapixels, which guards against pictures from the network. It does fill a
    // picture that is handed to it, so the user's own photos may be larger.
    QImage picture;
    if (qint64(full.width()) * full.height() <= MostPixels)
        picture = QImage(full, reader.imageFormat());
    if (!reader.read(&picture))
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
