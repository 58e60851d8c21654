#include "webapi/ToolImage.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>

#include <algorithm>
#include <cmath>

namespace ToolBox {

namespace {

QString part(float value, int digits) { return ToolImage::intToSring_fixedlength(int(value), digits); }
QString seconds(float time) { return part(std::fmod(time, 60.f), 2); }
QString minutes(float time) { return part(std::fmod(time, 3600.f) / 60, 2); }
QString milliseconds(float time) { return part(std::fmod(time, 1.f) * 1000, 3); }

}

QString ToolImage::floatToTime(float time) { return part(time / 3600, 2) + u':' + minutes(time) + u':' + seconds(time); }
QString ToolImage::floatToTime1(float time) { return minutes(time) + u':' + seconds(time) + u':' + milliseconds(time); }
QString ToolImage::floatToTime2(float time) { return seconds(time) + u':' + milliseconds(time); }

int ToolImage::KeyNumChange_colorAndIndex(int keyNum)
{
    // From A0 on; the octaves above repeat from the fourth key, C.
    static constexpr int first[] = {1, 101, 2, 3, 103, 4, 104, 5, 6, 106, 7, 107, 8, 108, 9};
    if (keyNum < 1)
        return keyNum;
    const int octaves = keyNum < 16 ? 0 : (keyNum - 4) / 12;
    return first[keyNum - 12 * octaves - 1] + 7 * octaves;
}

QString ToolImage::intToSring_fixedlength(int num, int length) { return QString::number(num).rightJustified(length, u'0'); }

QByteArray ToolImage::ImageToBytes(const QString &imageFileName)
{
    QFile file(imageFileName);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QString ToolImage::ImageToBase64(const QString &imageFileName)
{
    return QString::fromLatin1(ImageToBytes(imageFileName).toBase64());
}

QImage ToolImage::Base64ToImg(const QByteArray &bytes) { return QImage::fromData(bytes); }

QByteArray ToolImage::ColorToByte(const QList<QColor> &colors, int w, int h, float scale)
{
    if (w < 1 || h < 1 || !(scale > 0) || colors.size() / w < h)
        return {};
    QByteArray bytes;
    for (int y = 0; y < int(h * scale); ++y)
        for (int x = 0; x < int(w * scale); ++x) {
            const QColor &color = colors[qsizetype(w) * std::min(int(y / scale), h - 1) + std::min(int(x / scale), w - 1)];
            for (float part : {color.redF(), color.greenF(), color.blueF()})
                bytes += char(part * 255);
        }
    return bytes;
}

QImage ToolImage::ImgGerge(const QList<QImage> &texs, int wide, int hight)
{
    QImage stack(wide, hight * int(texs.size()), QImage::Format_ARGB32);
    stack.fill(Qt::transparent);
    QPainter painter(&stack);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    for (int i = 0; i < texs.size(); ++i)
        painter.drawImage(QRect(0, hight * int(texs.size() - 1 - i), wide, hight), texs[i]);
    painter.end();
    QBuffer png;
    stack.save(&png, "PNG");
    imageString = QString::fromLatin1(png.data().toBase64());
    return stack;
}

}
