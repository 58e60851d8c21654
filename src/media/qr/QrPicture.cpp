#include "media/qr/QrPicture.h"

#include "engine/Guarded.h"

#include <QPainter>
#include <ZXing/BitMatrix.h>
#include <ZXing/CharacterSet.h>
#include <ZXing/MultiFormatWriter.h>

static constexpr int QuietZoneModules = 4;

QImage QrPicture::modulesOf(const QString &text)
{
    QImage modules;
    if (text.isEmpty())
        return modules;
    guarded("QR code", [&] {
        ZXing::MultiFormatWriter writer(ZXing::BarcodeFormat::QRCode);
        writer.setMargin(QuietZoneModules).setEncoding(ZXing::CharacterSet::UTF8);
        const auto matrix = writer.encode(text.toStdWString(), 0, 0);
        modules = QImage(matrix.width(), matrix.height(), QImage::Format_RGB32);
        for (int y = 0; y < matrix.height(); ++y)
            for (int x = 0; x < matrix.width(); ++x)
                modules.setPixelColor(x, y, matrix.get(x, y) ? Qt::black : Qt::white);
    });
    return modules;
}

void QrPicture::setText(const QString &text)
{
    if (text == m_text)
        return;
    m_text = text;
    m_modules = modulesOf(text);
    update();
    emit textChanged();
}

void QrPicture::paint(QPainter *painter)
{
    painter->setRenderHint(QPainter::SmoothPixmapTransform, false);
    painter->drawImage(boundingRect(), m_modules);
}
