#pragma once
#include "engine/SceneScript.h"
#include "media/capture/Microphone.h"
#include "messaging/Records.h"

class VoiceTake;

/// Hold to talk: records while the control is held, and sends on release to the chat that was open at the press.
class VoiceRecording : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    /// The finger has slid onto the cancel area: a release sends nothing.
    Q_PROPERTY(bool cancels MEMBER m_cancels NOTIFY cancelsChanged)
    /// Whole seconds since the press.
    Q_PROPERTY(int seconds READ seconds NOTIFY secondsChanged)
    Q_PROPERTY(int mostSeconds READ mostSeconds CONSTANT)
    /// The loudness of the last moments from 0 to 1, the latest last.
    Q_PROPERTY(QList<double> levels MEMBER m_levels NOTIFY levelsChanged)
public:
    enum State {
        Idle,
        Waking, ///< held, and the microphone has given nothing yet
        Recording,
        NotAllowed,
        NoMicrophone, ///< it has given nothing for a long time
    };
    Q_ENUM(State)

    /// Loads what the microphone needs, so that the first words after a press aren't lost.
    Q_INVOKABLE static void prepare();
    Q_INVOKABLE void OnPointerDown();
    Q_INVOKABLE void OnPointerUp();

    State state() const { return m_state; }
    int seconds() const { return int(m_heldSeconds); }
    static int mostSeconds();

    void Update(double dt) override;
    void onDestroy() override { end(false); } // before the button that is still held says that it was let go

signals:
    void stateChanged();
    void cancelsChanged();
    void secondsChanged();
    void levelsChanged();

private:
    void showLevel(double dt);
    void end(bool wanted);
    void send(std::shared_ptr<const VoiceTake> take) const;
    void setState(State state);

    std::optional<Microphone> m_microphone;
    std::shared_ptr<VoiceTake> m_take;
    im::Conv m_receiver;
    State m_state = Idle;
    bool m_cancels = false;
    double m_heldSeconds = 0, m_levelAgeSeconds = 0;
    QList<double> m_levels;
};
