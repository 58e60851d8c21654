#pragma once
#include <QImage>

namespace QrReader {

/// The text of a QR code in the picture; empty when there is none. Takes up to a tenth of a second: not on the main thread.
QString read(const QImage &picture);

}
