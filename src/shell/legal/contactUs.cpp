#include "shell/legal/contactUs.h"

#include "base/Debugger.h"

#include <QDesktopServices>
#include <QFile>

static const PageEntry legalPages[] = {
    {contactUs::PageName, "Shell/ContactPage"},
    {contactUs::AgreementName, "Shell/UserAgreementPage"},
    {contactUs::PrivacyName, "Shell/PrivacyPolicyPage"},
};

static bool isWebAddress(const QUrl &url)
{
    return url.isValid() && (url.scheme() == "http" || url.scheme() == "https") && !url.host().isEmpty();
}

bool contactUs::Load(const QString &url)
{
    static const QHash<QString, QString> ownPages{
        {"qinfang:contact", PageName}, {"qinfang:agreement", AgreementName}, {"qinfang:privacy", PrivacyName}};
    const QUrl address(url);
    Debugger::Log("传入地址" + address.toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery).toStdString());
    if (ownPages.contains(url))
        return Pages::get().open(ownPages[url]);
    return isWebAddress(address) && QDesktopServices::openUrl(address);
}

void contactUs::OpenUrl(const QString &typed)
{
    const QString url = (typed.contains("://") ? "" : "https://") + typed.trimmed();
    if (!isWebAddress(QUrl(url)))
        return setError("请输入正确的网址");
    setError(Load(url) ? QString() : "无法打开浏览器");
}

QString contactUs::content()
{
    QFile file(":/assets/contact.html");
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

void contactUs::setError(const QString &error)
{
    if (std::exchange(m_error, error) != error)
        emit errorChanged();
}
