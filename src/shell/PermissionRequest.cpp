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
        auto log = [](const char *name, int answer) {
            static constexpr const char *Words[] = {" 权限不允许", " 权限允许", " 等待询问"};
            Debugger::Log(std::string(name) + Words[answer]);
        };
        log("Microphone", PermissionsState::GetMicrophonePermissionState());
        log("Camera", PermissionsState::GetCameraPermissionState());
        log("定位", PermissionsState::GetLocationState());
        Device::get().permission("android.permission.ACCESS_NETWORK_STATE");
        log("wifi", PermissionsState::GetWifiState());
    }
};

const HomeService<PermissionRequest> permissionRequest;
}
