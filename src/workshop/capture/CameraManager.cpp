#include "workshop/capture/CameraManager.h"

#include "engine/Pages.h"
#include "media/PermissionsState.h"

#include <QCoreApplication>

static const PageEntry cameraTestPage{"CameraManager", "Workshop/CameraTestPage"};

static bool isAllowed() { return PermissionsState::GetCameraPermissionState() == PermissionsState::Allow; }

void CameraManager::Awake()
{
    if (isAllowed())
        m_camera.open();
}

void CameraManager::Change(const QString &button)
{
    if (button == "Close")
        QCoreApplication::quit();
    else if (button == "ForWard" || button == "Back")
        OpenForWardCamera(button == "ForWard");
}

void CameraManager::OpenForWardCamera(bool isOpen)
{
    if (isAllowed() && m_camera.count() > 1)
        m_camera.open(isOpen ? 1 : 0);
}
