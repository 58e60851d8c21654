#pragma once
#include "engine/SceneScript.h"
#include "media/video/Playback.h"
#include "messaging/Records.h"

/// Plays the voice messages of the chat, one at a time. It is no part of a bubble, so a message goes on sounding when
/// its bubble is scrolled away. It ends with the chat, or when another page opens.
class ChatAudio : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    /// The message that `state` and `progress` speak of, by OneMessgeAttribute's `key`.
    Q_PROPERTY(QString key MEMBER m_key NOTIFY stateChanged)
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
public:
    enum State { Silent, Loading, Sounding, Failed };
    Q_ENUM(State)

    /// There from the first voice bubble on, for as long as the app's window.
    static ChatAudio *instance() { return s_instance; }
    static void stopAny();

    ChatAudio();
    ~ChatAudio() override;

    /// Plays that message in place of any other; stops it if it is the one that plays.
    void AudioPlay(const QString &key, const im::Element &voice);

    State state() const { return m_state; }
    double progress() const { return m_progress; }

signals:
    void stateChanged();
    void progressChanged();

private:
    void playFile(const QString &path);
    void follow(const Playback::Status &status);
    void end(State state);

    static inline ChatAudio *s_instance = nullptr;
    std::unique_ptr<Playback> m_playback;
    QString m_key, m_url;
    State m_state = Silent;
    double m_progress = 0;
};
