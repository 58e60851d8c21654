#pragma once
#include "engine/SceneScript.h"

/// The test page "Test": picks any file, shows it if it is a picture, and hands it to the system's viewer.
class Test : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString text MEMBER m_text NOTIFY textChanged)
    Q_PROPERTY(QString image MEMBER m_image NOTIFY imageChanged) // an address for Picture
public:
    static inline QString BaseAndroidPath;

    void Start() override;
    Q_INVOKABLE void OpenFile();
    void LoadImage(const QString &path);

signals:
    void textChanged();
    void imageChanged();

private:
    void setText(const QString &text);

    QString m_text, m_image;
};
