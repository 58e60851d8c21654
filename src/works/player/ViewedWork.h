#pragma once
#include "media/video/VideoPlayer.h"
#include "shell/Load.h"
#include "works/square/SquareItems.h"

/// The full record of a work that is to be watched.
struct ViewedWork {
    QK::WebAPI::Client::CreativeCenter record;
    bool isLocal = false; ///< it is the record of a download, and its VideoUrl is a file

    /// For a Load: the downloaded record, else the row's own if that is complete, else the cache of details or the server.
    static Load<ViewedWork>::Source sourceOf(const SquareItems &row, std::function<void(const ViewedWork &)> show);

    void openIn(VideoPlayer &video) const { isLocal ? video.setFile(record.VideoUrl) : video.setAddress(record.VideoUrl); }
};
