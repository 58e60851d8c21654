#pragma once
#include "base/Cancel.h"
#include "live/rtc/Playback.h"

#include <condition_variable>
#include <optional>

namespace rtc {

/// The user's own picture and sound on their way out, at an even pace whatever camera and microphone do. Any thread.
class Broadcast : public std::enable_shared_from_this<Broadcast> {
public:
    static constexpr std::chrono::milliseconds MessageLife{200};

    explicit Broadcast(std::shared_ptr<Playback> playback) : m_playback(std::move(playback)) {}

    /// Makes frames on another thread until the token is raised, and shows each to `preview` there.
    void startPictures(base::CancelToken stop, std::function<void(const QImage &)> preview);
    /// Where frames and sound go; null for nowhere.
    void setConnection(std::shared_ptr<Connection> connection);

    /// Null: there is no camera, and a plain picture takes its place.
    void setPicture(const capture::Picture &picture);
    void setBeauty(const BeautyParams &beauty);
    void setMirrored(bool mirrored);
    /// Null: silence.
    void setMicrophone(std::shared_ptr<SoundBuffer> microphone);
    void addMessage(const QByteArray &message);
    /// Granted once a second at most, since every viewer's loss asks for one. After a calm time the second may
    /// follow in half a second.
    void wantKeyFrame();

private:
    struct Frame {
        capture::Picture picture;
        BeautyParams beauty;
        bool isMirrored = false;
        std::shared_ptr<Connection> connection;
        bool isKey = false;
        QByteArrayList messages;
    };
    Frame nextFrame(capture::Time due);
    void sendSound(base::CancelToken stop, Connection &connection);

    const std::shared_ptr<Playback> m_playback;
    std::mutex m_lock;
    std::condition_variable m_pictureCame;
    capture::Picture m_picture;
    BeautyParams m_beauty;
    bool m_isMirrored = false;
    std::shared_ptr<SoundBuffer> m_microphone;
    std::shared_ptr<Connection> m_connection;
    base::CancelToken m_stopSound;
    std::vector<std::pair<QByteArray, capture::Time>> m_messages;
    bool m_keyFrameWanted = false;
    capture::Time m_nextKeyFrame; ///< none is granted before
};

}
