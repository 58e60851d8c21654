#pragma once
#include "engine/Statics.h"

/// The hand-in from a row of the homework page.
class SubmitWork {
public:
    /// A hand-in was accepted, here or on the staff screen.
    static inline Flag isFinish;
};
