#pragma once
#include "engine/Statics.h"

/// The create-work page, from which a new work is recorded. Its statics tell the editor how it was entered.
class RecordVideoWorks {
public:
    /// A work with a video has been opened to be watched; false on every way into the editor.
    static inline Flag isPlayOrLuzhi;
    /// The editor was entered for a new work: leaving it without saving deletes the video. The editor takes it.
    static inline Flag DeleteVideo;
};
