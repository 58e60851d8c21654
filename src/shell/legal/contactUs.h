#pragma once
#include "engine/Pages.h"
#include "engine/SceneScript.h"

/// The page "contactUs": shows the app's own pages as rich text and hands web addresses to the system's browser.
class contactUs : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(ContactUs)
    Q_PROPERTY(QString content READ content CONSTANT)
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)
public:
    static constexpr const char *PageName = "contactUs", *AgreementName = "UserAgreement", *PrivacyName = "PrivacyPolicy";

    /// Opens "qinfang:contact", "qinfang:agreement" or "qinfang:privacy" in the app, and an http or https address in the
    /// browser. False for anything else, and when there is no browser.
    Q_INVOKABLE static bool Load(const QString &url);
    Q_INVOKABLE static void Close() { Pages::get().close(PageName); }
    static void CloseUrl() { Close(); }
    /// Opens an address that the user has typed, with or without its scheme; `error` says why not.
    Q_INVOKABLE void OpenUrl(const QString &typed);
    Q_INVOKABLE void clearError() { setError({}); }

    static void OnUseragreement() { Pages::get().open(AgreementName); }
    static void OnPrivacypolicy() { Pages::get().open(PrivacyName); }
    static void OnCloesUseragreement() { Pages::get().close(AgreementName); }
    static void OnCloesPrivacypolicy() { Pages::get().close(PrivacyName); }

    static QString content();
    QString error() const { return m_error; }

signals:
    void errorChanged();

private:
    void setError(const QString &error);
    QString m_error;
};
