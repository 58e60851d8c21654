#include "media/capture/CameraPicture.h"

void CameraPicture::setCamera(Camera *camera)
{
    if (m_camera)
        m_camera->disconnect(this);
    m_camera = camera;
    if (camera)
        connect(camera, &Camera::frameChanged, this, &QQuickItem::update);
    tellView();
    emit cameraChanged();
}

void CameraPicture::setView(QSize pixels, bool shown)
{
    if (m_camera)
        m_camera->setPreviewBox(shown ? pixels : QSize());
}
