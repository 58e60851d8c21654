#pragma once
#include "engine/SceneScript.h"
#include "webapi/Records.h"

/// The loading box "RunOnStaff": fetches a saved run with its song and score, and opens them on the staff. It waits behind
/// that scene, and then gives SingDetails back what it held.
class RunOnStaff : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int resultId MEMBER m_resultId NOTIFY resultIdChanged)
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
public:
    enum Step { Fetching, Entering, Entered };
    Q_ENUM(Step)

    /// The user's own result, or one that was handed in to the user.
    static void open(int resultId, const QString &songTitle);
    /// Only while it fetches: a scene switch can't be ended half-way.
    Q_INVOKABLE void cancel();

    Step step() const { return m_step; }
    double progress() const { return m_progress; }
    void Start() override;

    /// What the staff screen reads from SingDetails.
    struct Showing {
        QK::WebAPI::Client::Music song;
        QString title, score, playedNotes;
        int mode = 0;
    };

signals:
    void resultIdChanged();
    void stepChanged();
    void progressChanged();

private:
    void loadAsync(const Showing &run);
    void setStep(Step step);

    int m_resultId = 0;
    Step m_step = Fetching;
    double m_progress = 0;
};
