#pragma once
#include <QImage>
#include <QString>

#include <chrono>
#include <functional>
#include <memory>

/// One video being played by libmpv, on a thread of its own that loads the library, opens the video, draws its frames
/// and cleans up. No call here waits, the destructor included. Screens use VideoPlayer.
class Playback {
public:
    /// A file or an address.
    struct Source {
        QString file;        ///< a local path, or ":/..." in the resources
        QString address;     ///< on the web; its copy in the download cache is preferred
        bool isWave = false; ///< a WAV file, which is only heard; else an MP4
    };
    struct Status {
        bool started = false; ///< the first frame is ready
        bool stalled = false; ///< waiting for the network
        bool atEnd = false;   ///< nothing more comes: also when the server has gone
        bool failed = false;
        double positionSeconds = 0, durationSeconds = 0;
        std::chrono::steady_clock::time_point positionTime; ///< when the video came to that position
        QSize size;                                         ///< upright
        int seeksDone = 0; ///< until this has caught up with seek(), position and end are those from before
        bool operator==(const Status &) const = default;
    };

    /// Begins paused. `report` is called on the main thread, never after the destructor, with a new frame or a null one.
    Playback(const Source &source, double startSeconds, std::function<void(const Status &, const QImage &)> report);
    ~Playback();

    void setPaused(bool paused);
    void setSpeed(double speed);
    void setMuted(bool muted);
    void seek(double seconds);
    /// Frames are drawn to fit into this many pixels; none are drawn while it is empty.
    void setBox(QSize pixels);

private:
    struct Shared;
    class Worker;
    void send(QList<QByteArray> command);
    std::shared_ptr<Shared> m_shared;
};
