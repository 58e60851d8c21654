#pragma once
#include "engine/Statics.h"

#include <utility>

/// A flag that whoever raises it may lower a frame later: the raise is kept until somebody takes it.
class KeptFlag {
public:
    KeptFlag &operator=(bool on)
    {
        raised = on;
        kept |= on;
        return *this;
    }
    operator bool() const { return raised; }
    bool take() { return std::exchange(kept, false); }

private:
    bool raised = false, kept = false;
};

class game4Manger {
public:
    static inline KeptFlag isLoadOver; ///< the staff is ready: the overlay may go
    static inline Flag Savadate;       ///< the play screen was left: the song's results may have changed
};
