// Asks for the device's permissions, one after the other, two seconds after the app's first run has reached the home screen.
#include "media/PermissionsState.h"
#include "shell/HomeServices.h"
#include "shell/MusicSelect.h"

namespace {
class PermissionRequest : public SceneScript {
    void Update(double) override
    {
        if (MusicSelect::once.take())
            invokeLater(2, GetPermission);
    }

    static void GetPermission()
    {
        Debugger::Log(PermissionsState::describe("Microphone", PermissionsState::GetMicrophonePermissionState()));
        Debugger::Log(PermissionsState::describe("Camera", PermissionsState::GetCameraPermissionState()));
        Debugger::Log(PermissionsState::describe("定位", PermissionsState::GetLocationState()));
        Device::get().permission("android.permission.ACCESS_NETWORK_STATE");
        Debugger::Log(PermissionsState::describe("wifi", PermissionsState::GetWifiState()));
    }
};

const HomeService<PermissionRequest> permissionRequest;
}
