#pragma once
#include "engine/SceneScript.h"

#include <QDateTime>
#include <QImage>

/// A user's QR card, page "erweima": the own one, unless `userId`, `nickname` and `avatar` name somebody else.
class QRCodeDraw : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString userId MEMBER m_userId NOTIFY userChanged)
    Q_PROPERTY(QString nickname MEMBER m_nickname NOTIFY userChanged)
    Q_PROPERTY(QString avatar MEMBER m_avatar NOTIFY userChanged)
    Q_PROPERTY(bool own READ isOwn NOTIFY userChanged)
    Q_PROPERTY(bool saving MEMBER m_saving NOTIFY savingChanged)
public:
    static constexpr const char *PageName = "erweima";

    /// The code as it is saved: 256 pixels square, with a margin of at least 34.
    static QImage encoded(const QString &userId);
    static QString fileNameAt(const QDateTime &time);

    void Awake() override;

    Q_INVOKABLE void Click_Button_SaveQRCode();
    Q_INVOKABLE static void OnSao();

    bool isOwn() const;

signals:
    void userChanged();
    void savingChanged();

private:
    QString m_userId, m_nickname, m_avatar;
    bool m_saving = false;
};
