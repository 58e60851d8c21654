#include "social/scan/QRCodeDraw.h"

#include "account/AppTasks.h"
#include "account/SeverLoad.h"
#include "base/Files.h"
#include "engine/Pages.h"
#include "media/PermissionsState.h"
#include "media/gallery/FilePicker.h"
#include "media/gallery/PictureFile.h"
#include "media/qr/QrPicture.h"
#include "social/scan/AddFriendScanner.h"

#include <QPainter>

static const PageEntry qrCardPage{QRCodeDraw::PageName, "Social/QrCardPage"};

QImage QRCodeDraw::encoded(const QString &userId)
{
    constexpr int Side = 256, Margin = 34, QuietModules = 4;
    const QImage modules = QrPicture::modulesOf(AddFriendScanner::Prefix + userId);
    const int side = modules.width() * ((Side - 2 * Margin) / (modules.width() - 2 * QuietModules));
    QImage picture(Side, Side, QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).drawImage(QRect((Side - side) / 2, (Side - side) / 2, side, side), modules);
    return picture;
}

QString QRCodeDraw::fileNameAt(const QDateTime &time) { return time.toString("yyyyMdHms") + ".png"; }

void QRCodeDraw::Awake()
{
    if (!m_userId.isEmpty())
        return;
    m_userId = QString::number(SeverLoad::PianoUser.Id);
    m_nickname = SeverLoad::PianoUser.NickName;
    m_avatar = SeverLoad::PianoUser.HeaderImg;
    emit userChanged();
}

bool QRCodeDraw::isOwn() const { return m_userId == QString::number(SeverLoad::PianoUser.Id); }

void QRCodeDraw::Click_Button_SaveQRCode()
{
    constexpr double PatienceSeconds = 30;
    if (m_saving)
        return;
    if (PermissionsState::GetWritePhotoPermissionState() != PermissionsState::Allow)
        return EditorPages::OnProtmptPageShow("保存失败，请前往设置打开相册权限");
    m_saving = true;
    emit savingChanged();

    const QString path = FilePicker::galleryFolder() + "/GalleryTest/" + fileNameAt(QDateTime::currentDateTime());
    auto write = [path, id = m_userId] {
        base::writeFile(path.toStdString(), PictureFile::encoded(encoded(id), "PNG").toStdString());
    };
    writeBeyondPage(this, "album", PatienceSeconds, write, [](QRCodeDraw *self, const auto &written) {
        EditorPages::OnProtmptPageShow(written ? "保存成功，请前往相册查看" : "保存失败，请重试");
        if (!self)
            return;
        self->m_saving = false;
        emit self->savingChanged();
    });
}

void QRCodeDraw::OnSao() { Pages::get().open(AddFriendScanner::PageName); }
