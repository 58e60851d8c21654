#pragma once
#include "engine/Statics.h"
#include "shell/EditorPages.h"

/// The way to the picture library (PictureSelect), and what it has been opened for: PictureReceivers gives the choice to
/// whoever wants it for that.
class PictureLists {
public:
    enum Purpose {
        Browse = 0, ///< nothing can be chosen
        Album = 1,
        Avatar = 2,
        Certificates = 3,
        Poster = 4,
        GroupHead = 5,
        Cover = 6,
    };
    /// The purpose of this opening, or of the last one.
    static inline UserStatic<int> ClickSum;

    static void open(Purpose purpose)
    {
        ClickSum = purpose;
        EditorPages::PictureMapShow();
    }
};
