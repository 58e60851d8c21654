#include "media/qr/QrReader.h"

#define ZX_USE_UTF8
#include <ZXing/ReadBarcode.h>

#if ZXING_VERSION_MAJOR >= 3 // has only the new name, and Debian 12's only the old one
namespace ZXing {
using DecodeHints = ReaderOptions;
}
#endif

QString QrReader::read(const QImage &picture)
{
    if (picture.isNull())
        return {};
    const QImage grey = picture.convertToFormat(QImage::Format_Grayscale8);
    const ZXing::ImageView view(grey.constBits(), grey.width(), grey.height(), ZXing::ImageFormat::Lum, int(grey.bytesPerLine()));
    return QString::fromStdString(ZXing::ReadBarcode(view, ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode)).text());
}
