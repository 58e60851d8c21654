#pragma once
#include "engine/SceneScript.h"
#include "media/capture/Camera.h"

/// Reads QR codes from the camera, one picture every three seconds, and shows their text. By itself it is the page
/// "CodeScanningLogin", to which no button leads.
class CodeScanningLogin : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
    /// Of the last code that was read.
    Q_PROPERTY(QString text READ text NOTIFY textChanged)
public:
    void Start() override { ScanningButtonClick(); }
    void Update(double dt) override;
    void onDestroy() override { m_camera.close(); }

    virtual void ScanningButtonClick() { m_camera.open(); }

    Camera *camera() { return &m_camera; }
    QString text() const { return m_text; }

signals:
    void textChanged();

protected:
    enum Origin { FromCamera, FromGallery };
    void decode(const QImage &picture, Origin origin);
    virtual void take(const QString &text, Origin origin);

private:
    Camera m_camera;
    QString m_text;
    double m_sinceReadSeconds = 0.5;
};
