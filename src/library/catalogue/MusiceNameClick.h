#pragma once
#include "engine/Statics.h"

/// What the buttons of a song cell do, and what a tapped cell leaves for the song page.
class MusiceNameClick {
public:
    static inline SceneStatic<QString> SingImage; ///< the address of the tapped cell's poster
    static inline Flag Iscollects;                ///< the song is a favourite
    static inline Flag musicCollectStatue;        ///< it is none
    static inline Flag isRank;                    ///< its ranking is to be loaded
    static inline Flag isSetCollectStart;         ///< the cell lies on a page of the collections, not in the library
};
