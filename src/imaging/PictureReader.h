#pragma once
// Every picture file is decoded here, and every picture scaled.
#include <QBuffer>
#include <QFile>
#include <QImageReader>

/// To exactly this size, smoothly. With two colours or a palette Qt would make noise of it: those become 32-bit pictures.
QImage scaledPicture(const QImage &picture, QSize size);

/// Reads one picture file: upright, also when the camera has only marked it as turned, and scaled while it is decoded where
/// its format allows that, so that a large photo never lies in memory whole. Blocks: for a task.
class PictureReader {
public:
    /// A stranger's file of some hundred kilobytes may unpack to gigabytes. It is refused when that takes too much.
    enum Origin { Own, Strangers };
    /// `Middle` leaves out what has no room in a size of another shape; `Whole` is stretched to it.
    enum Part { Whole, Middle };

    PictureReader(const QString &path, Origin origin);

    /// As it is seen; empty when the file is no picture.
    QSize size() const;
    /// Without a size as large as it is. Null when the file can't be read or is refused: errorString() says why.
    QImage read(QSize size = {}, Part part = Whole);
    QString errorString() const { return m_refusal.isEmpty() ? m_reader.errorString() : m_refusal; }

private:
    QSize asStored(QSize size) const;
    qint64 bytesToUnpack(bool shrinks) const;

    Origin m_origin;
    QFile m_file;
    QBuffer m_png;
    QImageReader m_reader;
    QString m_refusal;
    bool m_isJpeg = false, m_isPngByRows = false;
    double m_samplesKept = 0; // of each pixel of a JPEG
};
