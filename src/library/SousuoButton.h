#pragma once

/// The search of the song library.
class SousuoButton {
public:
    static inline int IndexSum = 0; ///< 0 until its list has been built
};
