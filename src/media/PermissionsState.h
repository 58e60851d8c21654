#pragma once
#include "engine/Device.h"

/// Asks for a permission, the user too when needed. 0: not allowed, 1: allowed, 2: to be asked again.
class PermissionsState {
public:
    static int GetMicrophonePermissionState() { return ask("RECORD_AUDIO"); }
    static int GetCameraPermissionState() { return ask("CAMERA"); }
    static int GetLocationState() { return ask("ACCESS_COARSE_LOCATION"); }
    static int GetWifiState() { return ask("ACCESS_WIFI_STATE"); }

private:
    static int ask(const char *name)
    {
        return Device::get().permission(QStringLiteral("android.permission.") + QLatin1String(name));
    }
};
