#pragma once
#include "engine/SceneScript.h"
#include "media/PermissionsState.h"

/// The test page "PermissionsStateExample": asks for a permission and logs the answer.
class PermissionsStateExample : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void GetMicrophonePermissionState() { report("Microphone", PermissionsState::GetMicrophonePermissionState()); }
    Q_INVOKABLE void GetCameraPermissionState() { report("Camera", PermissionsState::GetCameraPermissionState()); }
    Q_INVOKABLE void GetWritePhotoPermissionState() { report("WritePhoto", PermissionsState::GetWritePhotoPermissionState()); }
    Q_INVOKABLE void GetReadPhotoPermissionState() { report("ReadPhoto", PermissionsState::GetReadPhotoPermissionState()); }
    Q_INVOKABLE void OpenAppSettings() { PermissionsState::OpenAppSettings(); }

private:
    static void report(const std::string &subject, PermissionsState::PermissionState answer);
};

/// The test page "MicrophonePermission": the same for the microphone alone, and a final refusal leads to the settings.
class MicrophonePermission : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void Clicked();
};
