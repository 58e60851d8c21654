#pragma once
#include "works/publish/WorkCover.h"
#include "works/publish/WorkUpload.h"

/// The one submission that runs at a time. A service of the main scene, since a video takes long to upload: the user may
/// leave the form meanwhile, and is told the outcome wherever in the main scene they are.
class WorkSubmission : public SceneScript {
    Q_OBJECT
public:
    struct Running {
        WorkUpload upload;
        std::shared_ptr<WorkCover> cover;
        double progress = 0;
    };

    /// The folder of the list of uploaded videos: the user's folder + "/AllVideoList".
    static inline UserStatic<QString> VideoPath;

    /// Null outside the main scene.
    static WorkSubmission *get() { return s_instance; }

    WorkSubmission();
    ~WorkSubmission() override;
    void Update(double) override;
    void onDestroy() override;

    /// Waits for the cover, if there is one, and sends the rest. Does nothing while another submission runs. `readCover` is
    /// for a picture that is to take the cover's place but isn't there yet: it runs off the main thread, and may give null.
    void start(WorkUpload upload, std::shared_ptr<WorkCover> cover, std::function<QImage()> readCover = {});

    /// Null while none runs.
    const Running *running() const { return m_running.get(); }
    bool isSending(qint64 draftId) const { return m_running && m_running->upload.draft.Id == draftId; }
    /// How much of the video has been sent, from 0 to 1.
    double progress() const { return m_running ? m_running->progress : 0; }

signals:
    void runningChanged();
    void progressChanged();
    void accepted(qint64 draftId);

private:
    void sendCover();
    void send();
    void fail(const QString &reason) { end("提交审核失败:" + reason); }
    void end(const QString &outcome);
    QString interrupted(const QString &why) const;

    static inline WorkSubmission *s_instance = nullptr;
    std::shared_ptr<Running> m_running; // results hold it weakly: those of a former user's submission are dropped
    QString m_outcome;                  // not yet told
};
