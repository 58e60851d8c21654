#pragma once

/// The player of a work: its video, and its keys on the piano.
class PlayViode {
public:
    static inline PlayViode *LocalObject = nullptr; ///< the one on the screen
    virtual ~PlayViode() = default;
    /// Pauses when IsPlayOrPause is set, else plays; turns it over.
    virtual void OnPlayOrPause() = 0;
    bool IsPlayOrPause = false;
};
