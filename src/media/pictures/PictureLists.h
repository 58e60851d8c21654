#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// What the picture library has been opened for, and where each purpose's choice goes.
class PictureLists {
public:
    enum Purpose {
        Browse = 0,       ///< nothing can be chosen
        Album = 1,        ///< SetAlls::albumChoice, AlbumImageUpdate
        Avatar = 2,       ///< SetAlls::myDic, DetailImageUpdate
        Certificates = 3, ///< PersonalAuthentication::PostermyDic, isUpdatePoster
        Poster = 4,       ///< game5::updatePoster_event
        GroupHead = 5,    ///< game6manger::Game6ChangeGroupHead, ChangeGroupHeadUpdate
        Cover = 6,        ///< SetAlls::myDicBG, BGImageUpdate
    };
    /// The purpose of this opening, or of the last one.
    static inline UserStatic<int> ClickSum;

    /// How many pictures the purpose takes: 0, 1 or 9.
    static int mostChosen();
    /// Gives a choice, which is never empty, to the purpose's receiver and raises its flag.
    static void handOver(const QList<QK::WebAPI::Client::UploadFile> &chosen);
};
