#include "older/pictures/ScreenTexts.h"

#include "engine/Scenes.h"
#include "media/ScreenTool.h"

#include <QBuffer>

static QString textOf(const QImage &picture, const char *format, int quality = -1)
{
    QBuffer bytes;
    picture.save(&bytes, format, quality);
    return QString::fromLatin1(bytes.data().toBase64());
}

Routine ScreenTexts::Screenshot(int x, int y, int width, int height, bool isLine)
{
    lineScreenshotIsRun = lineScreenshotIsRun || isLine;
    co_await nextFrame();
    (isLine ? lineImageString : imageString) = textOf(ScreenTool::partOfScreen(QRectF(x, y, width, height)), "JPEG", 10);
    lineScreenshotIsRun = lineScreenshotIsRun && !isLine;
}

Routine ScreenTexts::CaptureCamera(QPointer<QQuickItem> camera, QRectF rect)
{
    co_await nextFrame();
    if (camera)
        imageString = textOf(ScreenTool::partOfScreen(camera->mapRectToItem(Scenes::get().stageItem(), rect)), "PNG");
}
