#pragma once
#include "media/gallery/FilePicker.h"
#include "media/gallery/PictureFile.h"

#include <QDir>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>

/// A folder that is the device's gallery for one test: `gallery.addPicture("a.png")`, then `school.tap("a.png")` in the picker.
class TestGallery {
public:
    TestGallery() { FilePicker::picturesFolder = m_folder.path(); }
    ~TestGallery() { FilePicker::picturesFolder.clear(); }

    QString path(const QString &name) const { return m_folder.filePath(name); }

    /// A sun over a hill. Each number gives other colours.
    static QImage picture(int number, QSize size = {320, 240})
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(QColor::fromHsv(number * 47 % 360, 70, 235));
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.scale(size.width() / 320.0, size.height() / 240.0);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Qt::white);
        painter.drawEllipse(190, 40, 50, 50);
        painter.setBrush(QColor::fromHsv(number * 47 % 360, 140, 150));
        painter.drawEllipse(-60, 140, 380, 260);
        return image;
    }
    /// As a phone stores a portrait: lying on its side, with the mark "turn by 90 degrees".
    static QByteArray turnedJpeg(const QImage &upright)
    {
        const QByteArray exif = QByteArray::fromHex("ffe10022457869660000"
                                                    "4d4d002a00000008"
                                                    "0001011200030000000100060000"
                                                    "00000000");
        return PictureFile::encoded(upright.transformed(QTransform().rotate(-90)), "JPEG").insert(2, exif);
    }

    /// One of each kind that devices have.
    struct Kind {
        QString file;
        QImage seen;
    };
    QList<Kind> addEveryKind(QSize size)
    {
        const QImage plain = picture(++m_count, size);
        QImage seeThrough = plain.convertToFormat(QImage::Format_ARGB32);
        QPainter painter(&seeThrough);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        painter.fillRect(0, 0, size.width() / 4, size.height(), Qt::black);
        painter.end();
        addFile("turned.jpg", turnedJpeg(plain));
        QList<Kind> kinds{{"turned.jpg", plain}};
        const std::pair<const char *, QImage> stored[] = {
            {"1-bit.png", plain.convertToFormat(QImage::Format_Mono)},
            {"palette.png", plain.convertToFormat(QImage::Format_Indexed8)},
            {"grey.png", plain.convertToFormat(QImage::Format_Grayscale8)},
            {"transparent.png", seeThrough},
            {"transparent-palette.png", seeThrough.convertToFormat(QImage::Format_Indexed8)},
            {"16-bit.png", plain.convertToFormat(QImage::Format_RGBX64)}};
        for (const auto &[name, image] : stored) {
            image.save(path(name));
            kinds.append({name, image});
        }
        return kinds;
    }
    /// How far their colours are apart on the average, from 0 to 255; on white, and so small that single dots don't count.
    static double difference(const QImage &one, const QImage &other)
    {
        auto onWhite = [](const QImage &image) {
            QImage paper(200, 100, QImage::Format_RGB32);
            paper.fill(Qt::white);
            const QImage colours = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
            QPainter(&paper).drawImage(0, 0, colours.scaled(paper.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
            return paper;
        };
        const QImage a = onWhite(one), b = onWhite(other);
        double sum = 0;
        for (qsizetype i = 0; i < a.sizeInBytes(); ++i)
            sum += std::abs(a.constBits()[i] - b.constBits()[i]);
        return sum / double(a.sizeInBytes() * 3 / 4);
    }

    /// These give the file's path. The name may begin with folders.
    QString addPicture(const QString &name, QSize size = {320, 240})
    {
        picture(++m_count, size).save(prepared(name));
        return path(name);
    }
    QString addFile(const QString &name, const QByteArray &content)
    {
        QFile file(prepared(name));
        if (file.open(QIODevice::WriteOnly))
            file.write(content);
        return path(name);
    }

private:
    QString prepared(const QString &name) const
    {
        QDir().mkpath(QFileInfo(path(name)).path());
        return path(name);
    }

    QTemporaryDir m_folder;
    int m_count = 0;
};
