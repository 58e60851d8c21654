#include "social/scan/AddFriendScanner.h"

#include "engine/Pages.h"
#include "media/PermissionsState.h"
#include "media/gallery/NativeCall.h"
#include "shell/EditorPages.h"
#include "shell/MusicSelect.h"
#include "social/contacts/FrendAttribute.h"
#include "social/scan/QRCodeDraw.h"

static const PageEntry friendScannerPage{AddFriendScanner::PageName, "Social/FriendScannerPage"};

QString AddFriendScanner::userIdIn(const QString &code) { return code.startsWith(Prefix) ? code.section(':', 1, 1) : QString(); }

void AddFriendScanner::ScanningButtonClick()
{
    if (PermissionsState::GetCameraPermissionState() != PermissionsState::Allow
        || PermissionsState::GetMicrophonePermissionState() != PermissionsState::Allow)
        emit permissionMissing();
    CodeScanningLogin::ScanningButtonClick();
}

void AddFriendScanner::OnCloesClick() { Pages::get().close(PageName); }

void AddFriendScanner::Onalbum()
{
    Debugger::Log("进入相册");
    NativeCall::OpenPhoto(this, [this](const QImage &picture) { decode(picture, FromGallery); });
}

void AddFriendScanner::Onerweima()
{
    Pages::get().open(QRCodeDraw::PageName);
    OnCloesClick();
}

void AddFriendScanner::take(const QString &text, Origin origin)
{
    const QString userId = userIdIn(text);
    if (userId.isEmpty())
        return CodeScanningLogin::take(text, origin);
    OnCloesClick();
    if (origin == FromCamera && EditorPages::BG)
        EditorPages::BG->MessagePage();
    FrendAttribute::GetFriendInfo(userId);
}
