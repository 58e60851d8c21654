#pragma once
#include "engine/SceneScript.h"
#include "media/capture/Camera.h"

/// The test page "CameraManager": shows the front or the back camera.
class CameraManager : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
public:
    void Awake() override;
    /// "ForWard" and "Back" are the cameras, "Close" ends the app.
    Q_INVOKABLE void Change(const QString &button);

    Camera *camera() { return &m_camera; }

private:
    void OpenForWardCamera(bool isOpen);

    Camera m_camera{this};
};
