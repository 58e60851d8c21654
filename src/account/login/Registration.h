#pragma once
#include "account/login/AccountForm.h"

/// The form that makes a new account: telephone, SMS code, password.
class Registration : public AccountForm {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of SeverLoad")
    Q_PROPERTY(QString telephone MEMBER m_telephone NOTIFY typed)
    Q_PROPERTY(QString code MEMBER m_code NOTIFY typed)
    Q_PROPERTY(QString password MEMBER m_password NOTIFY typed)
    Q_PROPERTY(bool agreed MEMBER m_agreed NOTIFY typed)
public:
    using AccountForm::AccountForm;

    /// Asks for the SMS code.
    Q_INVOKABLE void OnNextRegisterClick();
    Q_INVOKABLE void OnFinishRegisterClick();

signals:
    void typed();
    void registered(const QString &password);

private:
    QString m_telephone, m_code, m_password;
    bool m_agreed = false;
};
