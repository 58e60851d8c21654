#pragma once
#include "engine/Statics.h"
#include "works/square/SquareItems.h"

/// The player of a work: its video, and its keys on the piano.
class PlayViode {
public:
    static inline UserStatic<QList<SquareItems>> RecommSquareItems; ///< the square's rows, which it keeps up to date
    /// Opens the player, in place of one that is open. With `recommends` it lists RecommSquareItems below the video.
    static void open(const SquareItems &, [[maybe_unused]] bool recommends = false) {}
    static inline PlayViode *LocalObject = nullptr; ///< the one on the screen
    virtual ~PlayViode() = default;
    /// Pauses when IsPlayOrPause is set, else plays; turns it over.
    virtual void OnPlayOrPause() = 0;
    bool IsPlayOrPause = false;
};
