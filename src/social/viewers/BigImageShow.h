#pragma once
#include "messaging/Records.h"
#include "shell/Load.h"

#include <QSizeF>

/// The page "BigImageShow": the picture of a chat message in its full size.
class BigImageShow : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString url MEMBER m_url)
    /// The picture on this device, of a message that was sent from here.
    Q_PROPERTY(QString localPath MEMBER m_localPath)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    /// For Picture, once it is loaded.
    Q_PROPERTY(QString address READ address NOTIFY pictureChanged)
    Q_PROPERTY(QSizeF size READ size NOTIFY pictureChanged)
public:
    static constexpr const char *PageName = "BigImageShow";

    /// `preview` is the address of the small copy, which is shown until the picture is there.
    static void ImageOnclick(const im::Element &picture, const QString &preview);
    Q_INVOKABLE static void imageBigClick();

    void Awake() override;

    LoadState *load() { return &m_load; }
    QString address() const { return m_file.address; }
    QSizeF size() const { return m_file.size; }

signals:
    void pictureChanged();

private:
    struct File {
        QString address;
        QSizeF size{0, 0}; ///< upright
    };
    static std::optional<File> measured(const QString &path);

    Load<File> m_load{this};
    QString m_url, m_localPath;
    File m_file;
};
