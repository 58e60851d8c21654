#pragma once
#include "engine/SceneScript.h"
#include "media/capture/Camera.h"

/// The test page "JPG": while its button is held, the camera's pictures are saved as JPEG files in a new folder.
class JPG : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
    Q_PROPERTY(bool isPhoto READ isRecording NOTIFY isPhotoChanged)
public:
    static constexpr int imageWidth = 640, imageHeight = 480;
    static constexpr int FrameSkip = 40; ///< pictures left out between two that are saved

    void Awake() override;
    void onDestroy() override { m_camera.close(); }

    Q_INVOKABLE void OnPointerDown();
    void StartRecording();
    /// Hands the folder to the system's viewer once everything is saved.
    Q_INVOKABLE void StopRecording();

    Camera *camera() { return &m_camera; }
    bool isRecording() const { return isPhoto; }

signals:
    void isPhotoChanged();

private:
    void takeFrame();

    Camera m_camera{this};
    bool isPhoto = false;
    int m_frames = 0; // since the start
    QString m_folder;
};
