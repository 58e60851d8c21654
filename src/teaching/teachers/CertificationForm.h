#pragma once
#include "engine/SceneScript.h"
#include "media/video/VideoPlayer.h"
#include "webapi/HttpApi.h"

/// The page "Authentication", on which a user applies to be a teacher in three steps: a video, pictures of
/// certificates, and a text. Nothing of it outlives the page.
class CertificationForm : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(VideoStep videoStep READ videoStep NOTIFY videoStepChanged)
    Q_PROPERTY(double uploadedShare MEMBER m_uploadedShare NOTIFY uploadedShareChanged) // 0 to 1
    Q_PROPERTY(VideoPlayer *videoplayer READ videoplayer CONSTANT)
    Q_PROPERTY(QStringList certificates READ certificates NOTIFY certificatesChanged) // server paths
    Q_PROPERTY(QString StudentExceptice MEMBER m_experience NOTIFY experienceChanged)
    Q_PROPERTY(bool hasExperience READ hasExperience NOTIFY experienceChanged)
    Q_PROPERTY(bool sending READ isSending NOTIFY sendingChanged)
public:
    static constexpr const char *PageName = "Authentication";

    enum VideoStep { NoVideo, Uploading, HasVideo };
    Q_ENUM(VideoStep)

    Q_INVOKABLE static void OnUpVideo();
    Q_INVOKABLE void OnVideoPauseClick();
    /// Opens the picture library, once there is a video.
    Q_INVOKABLE void OnOpenAlbum();
    /// Takes the certificate at this place out of the form.
    Q_INVOKABLE void OnDelete(int index);
    Q_INVOKABLE void OnSubmitClick();
    Q_INVOKABLE static void OnTecherCertification();

    VideoStep videoStep() const { return m_videoStep; }
    VideoPlayer *videoplayer() { return &m_player; }
    QStringList certificates() const { return m_certificates; }
    bool hasExperience() const { return !m_experience.trimmed().isEmpty(); }
    bool isSending() const { return m_sending; }

    void Awake() override;
    void Update(double) override;
    void onDestroy() override;

signals:
    void videoStepChanged();
    void uploadedShareChanged();
    void certificatesChanged();
    void experienceChanged();
    void sendingChanged();

private:
    void takeWork();
    void upload(const QString &file);
    void VideoEmptying(const QString &why = {});
    void setVideo(VideoStep step, const QString &address = {});
    void takeCertificates();
    void setSending(bool sending);

    VideoStep m_videoStep = NoVideo;
    QString m_chosenVideo; // as its work names it: for a draft, a file on this device
    VideoPlayer m_player{this};
    double m_uploadedShare = 0;
    QStringList m_certificates;
    QString m_experience;
    bool m_sending = false;
};
