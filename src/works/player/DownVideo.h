#pragma once
#include "engine/SceneScript.h"
#include "works/square/SquareItems.h"

/// The player's download button: keeps a work's video and play data for watching offline. A download ends with its page.
class DownVideo : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("the player's script owns it")
    Q_PROPERTY(State state READ state NOTIFY stateChanged)
    /// "12.5%"
    Q_PROPERTY(QString progressText READ progressText NOTIFY progressChanged)
public:
    enum State { Unavailable, Offered, Downloading, Downloaded };
    Q_ENUM(State)

    /// The row is the parent's, and is taken as it is when the download begins.
    DownVideo(const SquareItems &row, QObject *parent) : SceneScript(parent), m_row(row) {}

    /// The row has its work's full record now.
    void offer(bool isLocal);
    Q_INVOKABLE void OnDownVideo();

    /// Fetches a video into "Video/LowVideo.mp4" beside the app's data, unless that file is there. No screen uses it.
    void DownOrLoadVideo(const QString &videoURL);

    State state() const { return m_state; }
    QString progressText() const { return QString::number(Pross) + u'%'; }

signals:
    void stateChanged();
    void progressChanged();

private:
    void setState(State state);
    void setProgress(double percent);

    const SquareItems &m_row;
    State m_state = Unavailable;
    double Pross = 0; // percent
};
