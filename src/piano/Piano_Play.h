#pragma once
#include "base/Event.h"
#include "piano/Models.h"

#include <memory>
#include <optional>

namespace QK::Piano::Communication::Manager {

/// The piano plays a song by itself: Init() with the keys, SendPlayKeys(), and from PlayReadyOK on PlayStart().
/// Events come on the receive thread unless told otherwise. Misuse throws std::logic_error.
class Piano_Play {
public:
    static constexpr size_t PEERSENDSIZE = 25; ///< keys in a frame
    using Keys = std::vector<Models::PlayKey>;

    static inline base::Event<> ChoicePlayOK;
    static inline base::Event<> PlayReadyOK;   ///< also on the sending thread; may come again
    static inline base::Event<> SendCompleted; ///< once for a send that got through, on the sending thread
    static inline base::Event<uint16_t> PlayKeySaveOK;
    static inline base::Event<uint16_t> PlayKeyExecOK;
    static inline base::Event<> PlayKeyClearOK;
    static inline base::Event<> PlayPauseOK;
    static inline base::Event<> PlayStartOK;
    static inline base::Event<> PlayContiuneOK;
    static inline base::Event<> PlaySeekOK;
    static inline base::Event<> PlayStopOK;
    static inline base::Event<> PlayCompleted;

    /// Loads a song, whose key i has the id i, and asks for the work mode. Without keys the last song stays.
    static void Init(std::optional<Keys> playKeys = {});
    static void UpdatePlayKeys(std::optional<Keys> playKeys = {});
    /// Streams the loaded song from startpos to its end, or sendlength of the given keys. Blocks 10 ms for 25 keys,
    /// but for as many keys as the piano's store holds at most: the rest follows on a thread as the piano plays.
    /// A new send takes the place of the last one; the end of the link ends it. After a start or seek to keys that the
    /// piano no longer stores or has yet to get, the song is sent from there.
    static void SendPlayKeys(std::optional<Keys> playKeys = {}, size_t startpos = 0, size_t sendlength = 0);
    /// Streams again what the piano has not confirmed, from this time of the song (ms) on, with what is still to go.
    static void PlayKeyReissue(uint32_t fromTime = 0);

    /// Plays between two times of the song in ms; an end of 0 is the end of its last key.
    static void PlayStart(uint32_t startTime, uint32_t endTime);
    static void PlayPause();
    static void PlayContiune();
    static void PlaySeek(uint32_t seektime);
    static void PlayStop();
    static void PlayClear();
    static void QuitAutoPlay();

    /// The loaded song; null when there is none.
    static std::shared_ptr<const Keys> PlayKeys();
    /// For each key of the song whether the piano has confirmed storing and playing it.
    static std::vector<bool> SendedKeys();
    static std::vector<bool> PlayedKeys();
    /// Of the keys from one to before another, the piano was sent some that it has not confirmed.
    static bool AreMissing(size_t from, size_t to);
    static bool PlayReady();

    // For the link itself.
    static void ModelChoiceOK_Handle();
    static void LinkClosed();
    static void Handle(const Models::Instruct &instruct);
};

}
