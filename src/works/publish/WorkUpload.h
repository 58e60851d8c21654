#pragma once
#include "shell/Load.h"

/// Hands a draft in for review: uploads its play data and its video, then sends the work. The draft stays as it is.
struct WorkUpload {
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;

    CreativeCenter draft;
    QString title, topic, city;
    QString cover; ///< its path on the server
    QString userFolder;
    QString videoListFolder; ///< where the record of the uploaded video is kept; nowhere when empty

    /// The work as it was sent, or the reason, which is empty when the server gave none. Blocks: not for the main thread.
    Fetched<CreativeCenter> UpdateCreate() const;

private:
    QK::WebAPI::Client::Reply<QK::WebAPI::Client::UploadFile> uploadPlayData() const;
};
