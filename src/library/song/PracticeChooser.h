#pragma once
#include "engine/SceneScript.h"

/// Level and mode of a practice run (SingDetails::zr and mode), the question without a piano, and the way into the scene.
class PracticeChooser : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
    /// "rum" (beginner) or "zhunye" (professional).
    Q_PROPERTY(QString levelKey READ levelKey NOTIFY choiceChanged)
    /// Professional: "gentan" (follow), "zidong" (automatic), "ziyou" (free). Beginner: "Rugentan", "Ruzidong".
    Q_PROPERTY(QString modeKey READ modeKey NOTIFY choiceChanged)
public:
    enum Step { Closed, Choosing, AskingWithoutPiano };
    Q_ENUM(Step)

    Q_INVOKABLE void open();
    /// Chooses a level, with its usual mode. Unknown keys change nothing.
    Q_INVOKABLE void ZhunRuColor(const QString &levelKey);
    /// Chooses a mode, and the level that it belongs to.
    Q_INVOKABLE void modesec(const QString &modeKey);
    Q_INVOKABLE void OnSureLXMS();
    Q_INVOKABLE void OnCancelLXMS();
    /// Goes into the scene, with or without a piano.
    Q_INVOKABLE void BlueSureClick();
    Q_INVOKABLE void BlueCancelClick() { OnCancelLXMS(); }
    /// The choice stays below the connection panel.
    Q_INVOKABLE void connectPiano();

    Step step() const { return m_step; }
    QString levelKey() const;
    QString modeKey() const;

signals:
    void stepChanged();
    void choiceChanged();

private:
    void setStep(Step step);
    Step m_step = Closed;
};
