#pragma once
#include "account/login/AccountForm.h"

/// The form for a forgotten password: telephone and picture code, then SMS code and the new password.
class PasswordReset : public AccountForm {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of SeverLoad")
    // What the user types
    Q_PROPERTY(QString telephone MEMBER m_telephone NOTIFY typed)
    Q_PROPERTY(QString typedPictureCode MEMBER m_typedPictureCode NOTIFY typed)
    Q_PROPERTY(QString code MEMBER m_code NOTIFY typed)
    Q_PROPERTY(QString newPassword MEMBER m_newPassword NOTIFY typed)
    Q_PROPERTY(QString repeatedPassword MEMBER m_repeatedPassword NOTIFY typed)
    // What the form shows
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    Q_PROPERTY(QString codeTelephone READ codeTelephone NOTIFY stepChanged)
    Q_PROPERTY(bool pictureCodeShown READ isPictureCodeShown NOTIFY pictureChanged)
    Q_PROPERTY(QString pictureCode READ pictureCode NOTIFY pictureChanged)
public:
    enum Step { Closed, TelephoneStep, PasswordStep };
    Q_ENUM(Step)

    using AccountForm::AccountForm;
    void open(const QString &telephone);

    /// Shows a new picture code.
    Q_INVOKABLE void OnForGetCodeClick();
    /// Checks what was typed for it.
    Q_INVOKABLE void OnRanderCodeClick();
    /// Hides it.
    Q_INVOKABLE void OncolesReturns();
    /// Goes on to whichever comes next: the picture code or the SMS code.
    Q_INVOKABLE void OnForGetNextClick();
    Q_INVOKABLE void OnForGetFinishClick();
    /// Back from the first step, and from the second.
    Q_INVOKABLE void OnForGetReturn();
    Q_INVOKABLE void OnForGetReturns();

    Step step() const { return m_step; }
    /// To which the SMS code went.
    QString codeTelephone() const { return m_codeTelephone; }
    bool isPictureCodeShown() const { return m_pictureCodeShown; }
    QString pictureCode() const { return m_pictureCode; }

signals:
    void typed();
    void stepChanged();
    void pictureChanged();

private:
    void setStep(Step step);
    void setPicture(const QString &code, bool shown);
    bool isPictureCodeTyped() const { return m_typedPictureCode.toUpper() == m_pictureCode.toUpper(); }

    QString m_telephone, m_typedPictureCode, m_code, m_newPassword, m_repeatedPassword;
    Step m_step = Closed;
    QString m_codeTelephone, m_pictureCode;
    bool m_pictureCodeShown = false;
};
