#pragma once

/// The play bar of the square.
class Playing {
public:
    static inline Playing *LocalObject = nullptr; ///< the one on the screen
    virtual ~Playing() = default;
    /// Its play and pause button.
    virtual void OnPlayClick() = 0;
    bool isPlaying = false; ///< what that button shows
};
