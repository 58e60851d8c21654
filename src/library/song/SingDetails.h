#pragma once
#include <QString>

class SingDetails {
public:
    static inline QString scene;                   ///< the main scene, remembered while a sub-scene is open
    static inline bool IsScreenFaderInOut = false; ///< asks the overlay to load ScreenFaderInOut::ScreenName
    static inline bool isVideo = false;            ///< asks the page to show or hide its video area
    static inline QString MusicCommentPath;        ///< the folder of the song comments
};
