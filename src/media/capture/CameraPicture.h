#pragma once
#include "media/capture/Camera.h"
#include "media/video/FramePicture.h"

#include <QPointer>

/// The bare pictures of a Camera. CameraView adds a ground and the other states.
class CameraPicture : public FramePicture {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera WRITE setCamera NOTIFY cameraChanged)
public:
    explicit CameraPicture(QQuickItem *parent = nullptr);
    Camera *camera() const { return m_camera; }
    void setCamera(Camera *camera);

signals:
    void cameraChanged();

protected:
    QImage frame() const override { return m_camera ? m_camera->preview() : QImage(); }
    void setView(QSize pixels, bool shown) override;

private:
    QPointer<Camera> m_camera;
};
