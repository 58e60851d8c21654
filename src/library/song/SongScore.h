#pragma once
#include "engine/SceneScript.h"

/// The score of the open song, and the page's main button: download it, or begin to practise. Leaves the text in
/// SingDetails::Opath.
class SongScore : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    /// A score that isn't cached is downloaded at once, without a prompt.
    Q_PROPERTY(bool fetchAtOnce MEMBER m_fetchAtOnce NOTIFY fetchAtOnceChanged)
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    Q_PROPERTY(QString buttonText READ buttonText NOTIFY stateChanged)
public:
    enum State { Looking, Missing, Downloading, Ready };
    Q_ENUM(State)

    Q_INVOKABLE void StarPlayClick();

    State state() const { return m_state; }
    QString buttonText() const;
    void Awake() override;

signals:
    void fetchAtOnceChanged();
    void stateChanged();
    void practiceWanted();

private:
    void DownMusicFile();
    Routine reportSlowDownload();
    /// False for an empty text.
    bool take(const QString &score);
    void setState(State state);

    bool m_fetchAtOnce = false;
    State m_state = Looking;
};
