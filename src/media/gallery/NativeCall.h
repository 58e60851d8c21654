#pragma once
#include <QImage>
#include <QObject>
#include <QStringList>

#include <functional>

/// The app's way to the device's gallery and camera: `NativeCall::OpenPhoto(this, [this](const QImage &picture) { ... })`.
/// Main thread. A callback comes later, on the main thread, unless `owner` is gone by then; an empty one is not called.
class NativeCall {
public:
    using PictureCall = std::function<void(const QImage &)>;
    using PicturesCall = std::function<void(const QList<QImage> &)>;
    using PathCall = std::function<void(const QString &)>;
    using PathsCall = std::function<void(const QStringList &)>;
    using SavedCall = std::function<void(bool)>;

    // Picking. No callback comes when the user backs out, or when the permission is missing (the user is told so).
    // Pictures are upright and have their full size: for an upload ask for the path and hand it to PictureUpload.
    static void OpenPhoto(QObject *owner, PictureCall callBack);
    static void OpenPhoto(QObject *owner, PathCall callBack);
    /// The place of a picture that can't be read holds a null one.
    static void OpenPhotos(QObject *owner, PicturesCall callBack);
    static void OpenPhotos(QObject *owner, PathsCall callBack);
    static void OpenVideo(QObject *owner, PathCall callBack);
    static void OpenVideo(QObject *owner, PathsCall callBack);

    // The same with the camera. Its files lie in the user's cache.
    static void OpenCamera(QObject *owner, PictureCall callBack);
    static void OpenCamera(QObject *owner, PathCall callBack);
    static void OpenCameraVideo(QObject *owner, PathCall callBack);

    // Saving into the album that has the app's name. A toast tells the user how it went.
    static void SavePhoto(QObject *owner, const QImage &tex, SavedCall callBack = {});
    static void SavePhoto(QObject *owner, const QString &path, SavedCall callBack = {});
    static void SavePhoto(QObject *owner, const QByteArray &data, SavedCall callBack = {});
    static void SaveVideo(QObject *owner, const QString &path, SavedCall callBack = {});
    static void SaveVideo(QObject *owner, const QByteArray &data, SavedCall callBack = {});

    static void ShowToast(const QString &msg);
};
