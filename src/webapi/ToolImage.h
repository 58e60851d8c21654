#pragma once
#include <QList>
#include <QString>

class QColor;
class QImage;

namespace ToolBox {

/// Texts of numbers and times, and the place of a piano key among the white ones.
class ToolImage {
public:
    /// Seconds as hours:minutes:seconds, two digits each.
    static QString floatToTime(float time);
    /// Seconds as minutes of the hour:seconds:milliseconds.
    static QString floatToTime1(float time);
    /// Seconds as seconds of the minute:milliseconds.
    static QString floatToTime2(float time);

    /// The number of a white key (1 = A0 ... 52 = C8) for a key of the piano (1 to 88); for a black key 100 + the
    /// number of the white key below it.
    static int KeyNumChange_colorAndIndex(int keyNum);

    /// Zeros in front up to the length, also in front of a minus sign; a longer number keeps all its digits.
    static QString intToSring_fixedlength(int num, int length);

    // Pictures as bytes and as Base64 text. Nothing calls these.
    static inline QString imageString; ///< the last picture of the screen or of ImgGerge
    /// Null when the file can't be read.
    static QByteArray ImageToBytes(const QString &imageFileName);
    static QString ImageToBase64(const QString &imageFileName);
    /// A picture from the bytes of a PNG or JPEG file.
    static QImage Base64ToImg(const QByteArray &bytes);
    /// RGB bytes of w x h pixels, enlarged or reduced. Nothing when there are fewer colours than that.
    static QByteArray ColorToByte(const QList<QColor> &colors, int w, int h, float scale);
    /// Stretches each picture to wide x hight and stacks them, the first at the bottom.
    static QImage ImgGerge(const QList<QImage> &texs, int wide, int hight);
};

}
