#include "media/ScreenTool.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "engine/AppWindow.h"
#include "engine/Device.h"
#include "engine/Scenes.h"

#include <QBuffer>
#include <QQuickItem>

static QImage pictureOfScreen()
{
    QQuickItem *stage = Scenes::get().stageItem();
    auto *window = stage ? qobject_cast<AppWindow *>(stage->window()) : nullptr;
    return window ? window->picture() : QImage();
}

QImage ScreenTool::partOfScreen(const QRectF &rect)
{
    const QRect pixels(int(rect.x()), int(rect.y()), int(rect.width()), int(rect.height()));
    return pictureOfScreen().copy(pixels).convertToFormat(QImage::Format_ARGB32);
}

ScreenTool &ScreenTool::Instance()
{
    static ScreenTool tool;
    return tool;
}

void ScreenTool::savePicture(const QImage &picture, const QString &fileName)
{
    QBuffer png;
    if (!picture.save(&png, "PNG"))
        throw std::system_error(std::make_error_code(std::errc::invalid_argument), "no picture for " + fileName.toStdString());
    base::writeFile(fileName.toStdString(), std::string_view(png.data().constData(), png.data().size()));
    Debugger::Log("截取了一张图片: " + fileName.toStdString());
}

void ScreenTool::ScreenShotFile(const QString &fileName) { savePicture(pictureOfScreen(), fileName); }

Routine ScreenTool::ScreenShotTex(QString fileName, CallBack callBack)
{
    return ScreenCapture(QRectF({}, Device::get().screen()), std::move(fileName), std::move(callBack));
}

Routine ScreenTool::ScreenCapture(QRectF rect, QString fileName, CallBack callBack)
{
    co_await nextFrame();
    savePicture(partOfScreen(rect), fileName);
    if (callBack)
        callBack();
}

QImage ScreenTool::CameraCapture(QQuickItem *camera, const QRectF &rect, const QString &fileName)
{
    const QImage picture = partOfScreen(camera->mapRectToItem(Scenes::get().stageItem(), rect));
    savePicture(picture, fileName);
    return picture;
}
