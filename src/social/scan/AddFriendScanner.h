#pragma once
#include "social/scan/CodeScanningLogin.h"

/// The friend scanner, page "QRcode": a friend code, from the camera or from a picture, opens that user's card.
class AddFriendScanner : public CodeScanningLogin {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *PageName = "QRcode";
    static inline const QString Prefix = "AddFriend:";

    /// The user id in a friend code; empty for any other text.
    static QString userIdIn(const QString &code);

    void ScanningButtonClick() override;
    Q_INVOKABLE static void OnCloesClick();
    Q_INVOKABLE void Onalbum();
    /// The own card takes the scanner's place.
    Q_INVOKABLE static void Onerweima();

signals:
    void permissionMissing();

private:
    void take(const QString &text, Origin origin) override;
};
