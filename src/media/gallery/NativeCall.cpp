#include "media/gallery/NativeCall.h"

#include "account/AppTasks.h"
#include "base/Files.h"
#include "media/PermissionsState.h"
#include "media/gallery/CameraApp.h"
#include "media/gallery/FilePicker.h"
#include "media/gallery/PictureFile.h"

#include <QDateTime>
#include <QDir>
#include <QGuiApplication>

namespace {

constexpr double ToastSeconds = 2, DecodeSeconds = 60, SaveSeconds = 300;

bool isAllowed(PermissionsState::PermissionState permission, const QString &refusal)
{
    if (permission == PermissionsState::Allow)
        return true;
    NativeCall::ShowToast(refusal);
    PermissionsState::OpenAppSettings();
    return false;
}

void pickFromGallery(FilePicker::Request request, QObject *owner, NativeCall::PathsCall picked)
{
    if (!isAllowed(PermissionsState::GetReadPhotoPermissionState(), "当前没有相册访问权限，请在设置中打开"))
        return;
    FilePicker::open(std::move(request), owner, [picked](const QStringList &paths) {
        if (picked && !paths.isEmpty())
            picked(paths);
    });
}

void takeWithCamera(CameraApp::Medium medium, QObject *owner, NativeCall::PathCall taken)
{
    if (isAllowed(PermissionsState::GetCameraPermissionState(), "当前没有相机访问权限，请在设置中打开"))
        CameraApp::open(medium, owner, std::move(taken));
}

NativeCall::PathsCall withFirstPath(NativeCall::PathCall callBack)
{
    if (!callBack)
        return {};
    return [callBack](const QStringList &paths) { callBack(paths.first()); };
}

QList<QImage> readPictures(const QStringList &paths)
{
    QList<QImage> pictures(paths.size());
    for (int i = 0; i < paths.size(); ++i)
        try {
            if (!paths[i].isEmpty())
                pictures[i] = PictureFile::read(paths[i]);
        } catch (const std::exception &error) {
            Debugger::LogWarning("第" + std::to_string(i) + "张图片处理失败 : " + error.what() + "\n" + paths[i].toStdString());
        }
    return pictures;
}

NativeCall::PathsCall withPictures(QPointer<QObject> owner, NativeCall::PicturesCall callBack)
{
    if (!callBack)
        return {};
    return [owner, callBack](const QStringList &paths) {
        appTasks().runTask(
            "read " + paths.join('\n'), DecodeSeconds, [paths] { return readPictures(paths); },
            [owner, callBack](auto pictures) {
                if (owner && pictures)
                    callBack(*pictures);
                else if (owner)
                    EditorPages::OnProtmptPageShow(PictureFile::Unreadable);
            });
    };
}

NativeCall::PathCall withPicture(QObject *owner, NativeCall::PictureCall callBack)
{
    if (!callBack)
        return {};
    auto read = withPictures(owner, [callBack](const QList<QImage> &pictures) {
        pictures.first().isNull() ? EditorPages::OnProtmptPageShow(PictureFile::Unreadable) : callBack(pictures.first());
    });
    return [read](const QString &path) { read({path}); };
}

/// Steps of 100 ns since 1601; never the same twice.
qint64 nextFileTime()
{
    constexpr qint64 UnixEpoch = 116444736000000000, StepsPerMs = 10000;
    static qint64 last = 0;
    return last = std::max(last + 1, UnixEpoch + QDateTime::currentMSecsSinceEpoch() * StepsPerMs);
}

struct Medium {
    const char *word, *ending;
};
constexpr Medium Photo{"图片", ".jpg"}, Film{"视频", ".mp4"};

/// Makes the file at `target`, or throws.
using AlbumWriter = std::function<void(const QString &target)>;

AlbumWriter writerOfBytes(const QByteArray &data)
{
    return [data](const QString &target) {
        if (data.isEmpty())
            throw std::runtime_error("没有内容");
        base::writeFile(target.toStdString(), {data.constData(), size_t(data.size())});
    };
}

AlbumWriter writerOfCopy(const QString &path)
{
    return [path](const QString &target) {
        QDir().mkpath(QFileInfo(target).path());
        if (QFile source(path); !source.copy(target))
            throw std::runtime_error(source.errorString().toStdString());
    };
}

void saveToAlbum(Medium medium, AlbumWriter write, QPointer<QObject> owner, NativeCall::SavedCall callBack)
{
    auto report = [medium, owner, callBack](const std::optional<QString> &error) {
        NativeCall::ShowToast(QStringLiteral("保存") + medium.word + (error ? "失败 : " + *error : "成功 ! "));
        if (owner && callBack)
            callBack(!error);
    };
    if (PermissionsState::GetWritePhotoPermissionState() != PermissionsState::Allow) {
        PermissionsState::OpenAppSettings();
        return report("没有权限");
    }
    const QString target = FilePicker::galleryFolder() + '/' + QGuiApplication::applicationDisplayName() + '/'
                           + QString::number(nextFileTime()) + medium.ending;
    auto work = [write, target]() -> std::optional<QString> {
        try {
            write(target);
            return std::nullopt;
        } catch (const std::exception &error) {
            return error.what();
        }
    };
    appTasks().runWrite("album", SaveSeconds, work, [report](auto error) { report(error.value.value_or("超时")); });
}

}

void NativeCall::OpenPhoto(QObject *owner, PictureCall callBack) { OpenPhoto(owner, withPicture(owner, std::move(callBack))); }

void NativeCall::OpenPhoto(QObject *owner, PathCall callBack)
{
    pickFromGallery(FilePicker::pictures(), owner, withFirstPath(std::move(callBack)));
}

void NativeCall::OpenPhotos(QObject *owner, PicturesCall callBack)
{
    OpenPhotos(owner, withPictures(owner, std::move(callBack)));
}

void NativeCall::OpenPhotos(QObject *owner, PathsCall callBack)
{
    pickFromGallery(FilePicker::pictures(FilePicker::SeveralFiles), owner, std::move(callBack));
}

void NativeCall::OpenVideo(QObject *owner, PathCall callBack)
{
    pickFromGallery(FilePicker::videos(), owner, withFirstPath(std::move(callBack)));
}

void NativeCall::OpenVideo(QObject *owner, PathsCall callBack)
{
    pickFromGallery(FilePicker::videos(FilePicker::SeveralFiles), owner, std::move(callBack));
}

void NativeCall::OpenCamera(QObject *owner, PictureCall callBack) { OpenCamera(owner, withPicture(owner, std::move(callBack))); }

void NativeCall::OpenCamera(QObject *owner, PathCall callBack) { takeWithCamera(CameraApp::Photo, owner, std::move(callBack)); }

void NativeCall::OpenCameraVideo(QObject *owner, PathCall callBack)
{
    takeWithCamera(CameraApp::Video, owner, std::move(callBack));
}

void NativeCall::SavePhoto(QObject *owner, const QImage &tex, SavedCall callBack)
{
    auto write = [tex](const QString &target) { writerOfBytes(PictureFile::encoded(tex, "JPEG"))(target); };
    saveToAlbum(Photo, write, owner, std::move(callBack));
}

void NativeCall::SavePhoto(QObject *owner, const QString &path, SavedCall callBack)
{
    saveToAlbum(Photo, writerOfCopy(path), owner, std::move(callBack));
}

void NativeCall::SavePhoto(QObject *owner, const QByteArray &data, SavedCall callBack)
{
    saveToAlbum(Photo, writerOfBytes(data), owner, std::move(callBack));
}

void NativeCall::SaveVideo(QObject *owner, const QString &path, SavedCall callBack)
{
    saveToAlbum(Film, writerOfCopy(path), owner, std::move(callBack));
}

void NativeCall::SaveVideo(QObject *owner, const QByteArray &data, SavedCall callBack)
{
    saveToAlbum(Film, writerOfBytes(data), owner, std::move(callBack));
}

void NativeCall::ShowToast(const QString &msg)
{
    EditorPages::IntentShow(msg.isNull() ? "null" : msg.isEmpty() ? "empty" : msg, ToastSeconds);
}
