#include "social/scan/CodeScanningLogin.h"

#include "engine/Pages.h"
#include "media/qr/QrReader.h"

static const PageEntry scanLoginPage{"CodeScanningLogin", "Social/ScanLoginPage"};

void CodeScanningLogin::Update(double dt)
{
    constexpr double IntervalSeconds = 3;
    m_sinceReadSeconds += dt;
    if (m_sinceReadSeconds < IntervalSeconds || m_camera.frame().isNull())
        return;
    m_sinceReadSeconds = 0;
    decode(m_camera.frame(), FromCamera);
}

void CodeScanningLogin::decode(const QImage &picture, Origin origin)
{
    constexpr double PatienceSeconds = 30;
    runTask(
        origin == FromCamera ? "camera" : "gallery", PatienceSeconds, [picture] { return QrReader::read(picture); },
        [this, origin](const auto &text) {
            if (text && !text->isEmpty())
                take(*text, origin);
        });
}

void CodeScanningLogin::take(const QString &text, Origin)
{
    // Not logged: a code may hold a sign-in token or a Wi-Fi password.
    m_text = text;
    emit textChanged();
}
