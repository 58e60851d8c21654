#pragma once
// Where the native side of iOS hands in a picked picture, as Base64 text. Only an iOS build has that side, and with it the
// openers of album and camera.
#include "engine/SceneScript.h"

#include <QImage>

/// In the main scene: the picture goes into the library.
class IOSAlbumCamera : public SceneScript {
public:
    static IOSAlbumCamera *Instance() { return s_instance; }

    base::Event<QString> CallBack_PickImage_With_Base64, CallBack_ImageSavedToAlbum;
    void PickImageCallBack_Base64(const QString &base64) { CallBack_PickImage_With_Base64(base64); }
    void SaveImageToPhotosAlbumCallBack(const QString &msg);

    /// What can't be decoded logs an error and gives a blank square.
    static QImage Base64StringToTexture2D(const QString &base64, int blankSide = 330);
    /// Saves the picture as a JPEG in the user's folder "MessageImage" and gives its path. Blocks; throws when it can't.
    static QString Texture2DToBase64(const QImage &t2d);

    void Awake() override;
    void onDestroy() override;

private:
    void callback_PickImage_With_Base64(const QString &base64);

    static inline IOSAlbumCamera *s_instance = nullptr;
};

/// In the editor's scene: the picture goes to whoever subscribes.
class game5IOSAlbumCamera {
public:
    static inline int num = 0;
    static inline base::Event<QString> CallBack_PickImage_With_Base64;

    static void PickImageCallBack_Base64(const QString &base64) { CallBack_PickImage_With_Base64(base64); }
    static void OnPictureClick() { num = 1; }
    static QImage Base64StringToTexture2D(const QString &base64) { return IOSAlbumCamera::Base64StringToTexture2D(base64, 339); }
};
