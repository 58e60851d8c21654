#pragma once
#include "works/publish/GetTheFirstFrameOfVideo.h"
#include "works/publish/TopicChoice.h"
#include "works/publish/WorkCover.h"

/// The form that publishes the draft in CreatePulish::PulishCreative to the square. It starts empty but for the cover,
/// which it takes from the video.
class PublishForm : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title MEMBER TitleUpdate NOTIFY typed)
    Q_PROPERTY(bool withCity MEMBER m_withCity NOTIFY typed)
    Q_PROPERTY(QString city MEMBER m_city CONSTANT)
    Q_PROPERTY(TopicChoice *topics READ topics CONSTANT)
    Q_PROPERTY(QVariant cover READ cover NOTIFY coverChanged) // a QImage
    Q_PROPERTY(bool hasCover READ hasCover NOTIFY coverChanged)
    Q_PROPERTY(bool takingCover READ isTakingCover NOTIFY coverChanged)
    Q_PROPERTY(bool submitting READ isSubmitting NOTIFY submittingChanged) // this draft or another
    Q_PROPERTY(QString status READ status NOTIFY submittingChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
public:
    static constexpr const char *PageName = "SetMessPage";
    static inline const QString NoVideo = "这个作品没有视频，不能发布到广场";

    /// The city in a user's address, without its "市"; empty when it names none.
    static QString cityOf(const QString &address);

    PublishForm();
    void Awake() override;
    void onDestroy() override;

    /// Lets the user pick the cover from the gallery.
    Q_INVOKABLE void OpenPhoto();
    /// Submits.
    Q_INVOKABLE void PulishCreate();
    Q_INVOKABLE void SetMessPageCloses();

    TopicChoice *topics() { return &m_topics; }
    QImage cover() const { return m_cover ? m_cover->picture() : QImage(); }
    bool hasCover() const { return m_cover != nullptr; }
    bool isTakingCover() const;
    bool isSubmitting() const;
    QString status() const;
    double progress() const;

signals:
    void typed();
    void coverChanged();
    void submittingChanged();
    void progressChanged();

private:
    /// The form has been opened again while its draft is on its way.
    void showSubmission();
    void readPicked(const QString &file);
    /// A null picture leaves the cover as it is.
    void setCover(const QImage &picture);
    QString whatIsMissing() const;
    void submit(std::function<QImage()> readCover = {});

    const QK::WebAPI::Client::CreativeCenter m_draft;
    QString TitleUpdate, m_city;
    bool m_withCity = false;
    bool m_submitsWithCover = false;     // the button was tapped while the cover was still being taken
    std::function<QImage()> m_readCover; // how the latest one is taken, off the main thread
    TopicChoice m_topics{this};
    GetTheFirstFrameOfVideo m_frame{this};
    std::shared_ptr<WorkCover> m_cover;
};
