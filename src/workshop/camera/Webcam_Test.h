#pragma once
#include "engine/SceneScript.h"
#include "media/capture/Camera.h"

/// The test page "Webcam_Test": the camera's picture fills its frame, and what lies over is cut off.
class Webcam_Test : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Camera *camera READ camera CONSTANT)
    Q_PROPERTY(double aspectRatio READ aspectRatio NOTIFY aspectRatioChanged)
public:
    Camera *camera() { return &cameraTexture; }
    double aspectRatio() const { return m_aspectRatio; }
    /// Asks for the permission first. The first camera of a phone is the one on its back.
    void InitCameraCor();
    void Start() override;

signals:
    void aspectRatioChanged();

private:
    void AdjustmentRawimage();
    Camera cameraTexture;
    double m_aspectRatio = 1;
};

/// Keeps the last datagram that came on the port on which pianos announce themselves.
class Reception : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool listening MEMBER m_listening NOTIFY haveData)
    Q_PROPERTY(QString dataContent MEMBER dataContent NOTIFY haveData)   // as text
    Q_PROPERTY(QString dataContent1 MEMBER dataContent1 NOTIFY haveData) // in hex
public:
    Q_INVOKABLE void ___JieShou();

signals:
    void haveData();

private:
    QString dataContent, dataContent1;
    bool m_listening = false;
};

/// A button for a room. It leads nowhere.
class roomClick : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(RoomClick)
public:
    Q_INVOKABLE void onClick() {}
};
