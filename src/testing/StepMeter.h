#pragma once
#include "media/video/VideoPlayer.h"
#include "testing/TestWork.h"

#include <mutex>

/// Notes when a piano sounds its keys and when the frames of a TestWork's video arrive, to tell how well the two are in
/// step. It reads each frame's place from its pixels, so it trusts no clock of the player.
class StepMeter {
public:
    struct Key {
        uint32_t timeMs; ///< its place in the video
        double lateMs;   ///< by so much it sounded after the video was there
    };

    StepMeter(peers::PianoPeer &piano, VideoPlayer *video)
        : m_listening(piano.Plays.subscribe([this](const peers::PianoPeer::Play &key) {
              const std::lock_guard lock(m_mutex);
              m_keys.push_back({nowMs(), double(key.time)});
          }))
    {
        QObject::connect(video, &VideoPlayer::frameChanged, &m_context, [this, video] {
            if (!video->frame().isNull())
                m_frames.push_back({nowMs(), TestWork::placeMs(video->frame())});
        });
    }

    size_t count()
    {
        const std::lock_guard lock(m_mutex);
        return m_keys.size();
    }
    /// The keys since the last call, each measured against the frame that came nearest to it.
    std::vector<Key> take()
    {
        const std::lock_guard lock(m_mutex);
        std::vector<Key> keys;
        if (m_frames.empty())
            return keys;
        for (const Sighting &key : std::exchange(m_keys, {})) {
            const Sighting frame =
                std::ranges::min(m_frames, {}, [&](const Sighting &one) { return std::abs(one.atMs - key.atMs); });
            keys.push_back({uint32_t(key.placeMs), (key.atMs - frame.atMs) - (key.placeMs - frame.placeMs)});
        }
        return keys;
    }

private:
    struct Sighting {
        double atMs, placeMs;
    };
    static double nowMs()
    {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    std::mutex m_mutex;
    std::vector<Sighting> m_keys, m_frames;
    QObject m_context;
    base::Subscription m_listening;
};
