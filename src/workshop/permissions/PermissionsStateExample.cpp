#include "workshop/permissions/PermissionsStateExample.h"

#include "engine/Pages.h"
#include "shell/EditorPages.h"

static const PageEntry permissionsPage{"PermissionsStateExample", "Workshop/PermissionsPage"};
static const PageEntry microphonePermissionPage{"MicrophonePermission", "Workshop/MicrophonePermissionPage"};

static void logAndShow(const std::string &text)
{
    Debugger::Log(text);
    EditorPages::IntentShow(QString::fromStdString(text), 2);
}

void PermissionsStateExample::report(const std::string &subject, PermissionsState::PermissionState answer)
{
    logAndShow(PermissionsState::describe(subject, answer));
}

void MicrophonePermission::Clicked()
{
    switch (PermissionsState::GetMicrophonePermissionState()) {
    case PermissionsState::NotAllow: logAndShow("权限被拒绝且不再询问"); return PermissionsState::OpenAppSettings();
    case PermissionsState::WaitAsk: return logAndShow("权限被拒绝");
    default: return logAndShow("权限已开启");
    }
}
