#pragma once
#include "engine/Device.h"

/// Asks for a permission, the user too when needed. What a refusal means is for the screen to decide: see PermissionBox.
class PermissionsState {
public:
    enum PermissionState { NotAllow, Allow, WaitAsk, UnnecessaryPlatform };

    static PermissionState GetMicrophonePermissionState() { return ask("RECORD_AUDIO"); }
    static PermissionState GetCameraPermissionState() { return ask("CAMERA"); }
    static PermissionState GetWritePhotoPermissionState() { return ask("WRITE_EXTERNAL_STORAGE"); }
    static PermissionState GetReadPhotoPermissionState() { return ask("READ_EXTERNAL_STORAGE"); }
    static PermissionState GetLocationState() { return ask("ACCESS_COARSE_LOCATION"); }
    static PermissionState GetWifiState() { return ask("ACCESS_WIFI_STATE"); }
    static void OpenAppSettings() { Device::get().openAppSettings(); }

    /// An answer for the log: "Camera 权限允许".
    static std::string describe(const std::string &subject, PermissionState answer)
    {
        return subject + (answer == Allow ? " 权限允许" : answer == WaitAsk ? " 等待询问" : " 权限不允许");
    }

private:
    static PermissionState ask(const char *name)
    {
        return PermissionState(Device::get().permission(QStringLiteral("android.permission.") + QLatin1String(name)));
    }
};
