#include "media/capture/CameraPicture.h"

#include "engine/Device.h"

CameraPicture::CameraPicture(QQuickItem *parent) : FramePicture(parent)
{
    connect(&Device::get(), &Device::inSightChanged, this, &CameraPicture::tellView);
}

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
        m_camera->setPreviewBox(shown && Device::get().inSight() ? pixels : QSize());
}
