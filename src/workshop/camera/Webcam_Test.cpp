#include "workshop/camera/Webcam_Test.h"

#include "engine/Pages.h"
#include "media/PermissionsState.h"
#include "workshop/net/Datagrams.h"

static const PageEntry webcamPage{"Webcam_Test", "Workshop/WebcamPage"};

void Webcam_Test::Start()
{
    connect(&cameraTexture, &Camera::frameChanged, this, &Webcam_Test::AdjustmentRawimage);
    InitCameraCor();
}

void Webcam_Test::InitCameraCor()
{
    if (PermissionsState::GetCameraPermissionState() == PermissionsState::Allow)
        cameraTexture.open();
}

void Webcam_Test::AdjustmentRawimage()
{
    const QSize size = cameraTexture.frame().size();
    if (size.isEmpty() || double(size.width()) / size.height() == m_aspectRatio)
        return;
    m_aspectRatio = double(size.width()) / size.height();
    emit aspectRatioChanged();
}

void Reception::___JieShou()
{
    m_listening = m_listening || listenBesideTheSearch(this, [this](const QByteArray &datagram) {
                      dataContent = QString::fromLocal8Bit(datagram);
                      dataContent1 = hexOf(datagram);
                      emit haveData();
                  });
    emit haveData();
}
