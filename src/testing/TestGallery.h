#pragma once
#include "media/gallery/FilePicker.h"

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
